#pragma once

#include <vector>

#include "engine/render/blocks.hpp"
#include "engine/render/culling.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// The lamps that a camera's picture needs, and which of them shine into each tile and depth slice.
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

// The light that a white wall reflects at that point, if it faces the lamp.
Vec3 arriving(const Lamp& lamp, Vec3 point, float exposure);

// The light of many lamps at one point, approximated by one lamp and ambient light.
struct JoinedLight {
    Vec3 towards{0, 1, 0};
    float breadth = 0;  // half the lamps' radius over their distance
    Vec3 colour{};
    float around = 0;  // ambient light, as a share of `colour`
};
JoinedLight join_lamps(std::span<const Lamp> lamps, std::uint64_t layers, Vec3 point, float exposure);

LampList list_lamps(const Frame& frame, const Camera& camera, const Frustum& frustum, gpu::Area picture, float exposure,
                    bool with_spots, std::span<const SpotShadow> shadows);

}  // namespace engine::render
