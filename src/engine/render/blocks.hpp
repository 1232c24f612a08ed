#pragma once

#include <array>
#include <cstdint>

#include "engine/math.hpp"

// The uniform blocks of assets/shaders, field for field.
namespace engine::render {

inline constexpr std::size_t most_cascades = 4, most_lamps = 1024, most_mask_words = 16384, most_joints = 1365;
inline constexpr std::size_t most_spot_shadows = 8;

struct CascadeBlock {
    Vec4 scale, offset;
};

struct ViewBlock {
    Mat4 clip_from_world;
    Vec4 eye;
    Vec4 lower_right;
    Vec4 sun_towards, sun_light, sun_x, sun_y;
    Vec4 shadow_map;
    std::array<CascadeBlock, most_cascades> cascades;
    std::array<Vec4, 9> ambient;
    Vec4 reflected;
    Vec4 sky_turn;
    Vec4 fog, fog_start;
    Vec4 lamp_tiles;
    std::array<std::int32_t, 4> lamp_counts{};
    std::array<Mat4, most_spot_shadows> spot_shadows;
};

struct LampBlock {
    std::array<std::uint32_t, 8> words{};
};

struct MaterialBlock {
    Vec4 base_colour, emission, look, uv_x, uv_y;
};

struct InstanceBlock {
    Vec4 row_x, row_y, row_z;
    Vec4 colour;
    float receives_shadow = 1, first_joint = 0;
};

}  // namespace engine::render
