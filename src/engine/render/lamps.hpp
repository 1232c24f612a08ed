#pragma once

#include <vector>

#include "engine/render/blocks.hpp"
#include "engine/render/culling.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// The lamps that a camera's picture needs, and which of them reach each of its tiles and each slice of its depth. A
// pixel is lit by the lamps that both its tile and its slice name.
struct LampList {
    std::vector<LampBlock> lamps;
    std::vector<std::uint32_t> masks;  // the tiles' row by row, then the slices'; padded to whole vectors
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
