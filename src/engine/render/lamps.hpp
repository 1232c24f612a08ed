#pragma once

#include <vector>

#include "engine/render/blocks.hpp"
#include "engine/render/culling.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// The lamps that a camera's picture needs, and which of them shine into each of its tiles in each slice of its depth.
struct LampList {
    std::vector<LampBlock> lamps;
    std::vector<std::uint32_t> masks;  // slice after slice, the tiles row by row; padded to whole vectors
    Vec4 tiles;                        // as in ViewBlock
    std::array<std::int32_t, 4> counts{};
};

// A spot that casts shadows: its lamp and its place among the shadow views.
struct SpotShadow {
    std::size_t lamp = 0, view = 0;
};

LampList list_lamps(const Frame& frame, const Camera& camera, const Frustum& frustum, gpu::Area picture, float exposure,
                    bool with_spots, std::span<const SpotShadow> shadows);

}  // namespace engine::render
