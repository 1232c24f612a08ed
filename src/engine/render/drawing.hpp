#pragma once

#include <vector>

#include "engine/render/blocks.hpp"
#include "engine/render/culling.hpp"
#include "engine/render/lamps.hpp"
#include "engine/render/mesh.hpp"
#include "engine/render/pipelines.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// Things with the same mesh, material and pipeline, drawn as instances.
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
    float size = 0;          // the radius of its box
    JoinedLight light{};     // only if the pass has joined lamps

    // Hides what lies behind it.
    bool solid() const { return opacity >= 1 && !thing->material->blended(); }
};

// An item with its sort key.
struct Sorted {
    std::uint64_t key = 0;
    const Item* item = nullptr;
};

// What one pass draws, in order. Passes take turns with one list, to reuse its storage.
struct DrawList {
    std::vector<Batch> batches;
    std::size_t solid = 0;  // how many batches are solid; they come first
    std::vector<InstanceBlock> instances;
    // Joint matrices of three rows each, in windows as large as a uniform block can be. Joined light lies before a
    // thing's first joint.
    std::vector<std::vector<Vec4>> joints;
    std::vector<Sorted> sorted, spare;
};

// How the thing itself is drawn, whatever the pass.
DrawLook look_of(const Item& item);

// Replaces `items` with the things that the camera has in sight.
void find_in_sight(std::vector<Item>& items, const Frame& frame, const Camera& camera, const Frustum& frustum);
// Replaces `items` with the things in a light's `frustum` that cast shadows into the camera's picture.
void find_casters(std::vector<Item>& items, const Frame& frame, const Camera& camera, const Frustum& frustum);

// Solid things come first, in batches of one material and mesh with the nearest thing first. Batches with large things
// come after those with small ones: a floor hides little and is mostly hidden. Transparent things follow, the farthest
// first, then what only adds light. Things whose pipeline isn't ready yet are left out.
void fill(DrawList& list, std::span<const Item> items, const PassLook& pass, Pipelines& pipelines);

// Consecutive triangles of a mesh, drawn with one call.
struct Run {
    std::uint32_t first = 0, count = 0;  // among its indices
};
// Replaces `runs` with the parts of the batch's mesh that are in sight.
void find_runs(std::vector<Run>& runs, const Batch& batch, const Sight& sight);

}  // namespace engine::render
