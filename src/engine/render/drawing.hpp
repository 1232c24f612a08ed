#pragma once

#include <vector>

#include "engine/render/blocks.hpp"
#include "engine/render/culling.hpp"
#include "engine/render/lamps.hpp"
#include "engine/render/mesh.hpp"
#include "engine/render/pipelines.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// Things of one mesh, material and pipeline, drawn at once.
struct Batch {
    const Thing* thing = nullptr;  // the first
    const Mesh* mesh = nullptr;
    const Material* material = nullptr;
    const gpu::Pipeline* pipeline = nullptr;
    DrawLook look{};
    std::uint32_t first = 0, count = 0;  // among the instances
    std::uint32_t joints = 0;            // number of the joint window
    float size = 0;                      // of the largest thing
};

// One thing that a pass may draw.
struct Item {
    const Thing* thing = nullptr;
    float metres = 0;  // ahead of the eye
    float opacity = 1;
    bool gives_way = false;  // to what the camera shows
    float size = 0;          // the reach of its box
    JoinedLight light{};     // where the camera joins its lamps

    // Hides what lies behind it.
    bool solid() const { return opacity >= 1 && !thing->material->blended(); }
};

// An item with its place in the order of drawing.
struct Sorted {
    std::uint64_t key = 0;
    const Item* item = nullptr;
};

// What one pass draws, in its order. Passes take turns with one list, so that its storage stays.
struct DrawList {
    std::vector<Batch> batches;
    std::size_t solid = 0;  // so many of them come first
    std::vector<InstanceBlock> instances;
    // Windows of three rows a joint, as large as a uniform block can be. Joined light lies before a thing's first.
    std::vector<std::vector<Vec4>> joints;
    std::vector<Sorted> sorted, spare;
};

// How the thing itself is drawn, before what its pass asks.
DrawLook look_of(const Item& item);

// The camera's things that are in sight, in place of what the list held.
void find_in_sight(std::vector<Item>& items, const Frame& frame, const Camera& camera, const Frustum& frustum);
// The things that stand between a light and what it shadows in the camera's picture.
void find_casters(std::vector<Item>& items, const Frame& frame, const Camera& camera, const Frustum& frustum);

// Solid things by material and mesh, the nearest of each first, and large kinds after small ones: a floor hides little
// and is hidden much. What one sees through follows, the farthest first, then what only adds light.
// What has no pipeline yet is left out.
void fill(DrawList& list, std::span<const Item> items, const PassLook& pass, Pipelines& pipelines);

// Triangles of a mesh that are drawn at once.
struct Run {
    std::uint32_t first = 0, count = 0;  // among its indices
};
// What of the batch's mesh is in sight, in place of what the list held.
void find_runs(std::vector<Run>& runs, const Batch& batch, const Sight& sight);

}  // namespace engine::render
