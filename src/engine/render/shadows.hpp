#pragma once

#include <vector>

#include "engine/render/blocks.hpp"
#include "engine/render/culling.hpp"
#include "engine/render/lamps.hpp"
#include "engine/render/pipelines.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// One view from a light, and its part of the shadow map.
struct ShadowView {
    gpu::Area area;
    Mat4 clip_from_world;
    Frustum frustum;
};

// All shadow maps of one camera's picture, side by side in one texture.
struct ShadowPlan {
    std::uint32_t width = 0, height = 0;
    std::vector<ShadowView> views;  // the sun's cascades first
    std::vector<SpotShadow> spots;

    bool empty() const { return views.empty(); }
};

// Plans only the shadows that the pass's pipelines support. Also fills in what the shaders need to read the map.
ShadowPlan plan_shadows(const Frame& frame, const Camera& camera, const PassLook& look, float aspect, ViewBlock& block);

}  // namespace engine::render
