#include "brenic/living.hpp"

namespace brenic {

using engine::with_w;

namespace {

bool is_pool(const Material& material) {
    return material.stages.fragment == "water" || material.stages.fragment == "lava";
}

}  // namespace

// The layout of `custom` is described at the top of each shader.

Material as_pool(Material base, const Pool& pool) {
    constexpr float shore_range = 4.5f, outside = 0.5f;  // metres
    // Two stages, not one with a branch on a uniform: software renderers would recompile it in every frame.
    base.stages.fragment = pool.lava ? "lava" : "water";
    base.alpha_mode = engine::render::AlphaMode::mask;  // it ends at its shore
    base.custom = {with_w(pool.floor.u, pool.side), with_w(pool.floor.v, shore_range), Vec4{0, 1, outside, 0},
                   Vec4{pool.origin.x, pool.origin.y, 0, 0}};
    base.custom_image = pool.shore;
    return base;
}

Material as_grass(Material base, const Meadow& meadow) {
    base.stages.vertex = "grass_wind";
    base.cull = engine::gpu::Cull::none;
    base.custom = {with_w(meadow.floor.up, meadow.height), with_w(meadow.floor.u, 0),
                   with_w(meadow.floor.v, meadow.sway)};
    return base;
}

Material as_mist(Material base, const Mist& mist) {
    base.stages = {.vertex = "mist", .fragment = "mist"};
    base.alpha_mode = engine::render::AlphaMode::blend;
    base.lit = false;
    base.cull = engine::gpu::Cull::none;
    base.custom = {with_w(mist.floor.up, mist.height), with_w(mist.floor.u, 0), Vec4{mist.top, 0, 0, 0}};
    return base;
}

Material as_crystal(Material base) {
    base.stages.fragment = "crystal";
    return base;
}

Material as_mushroom(Material base, float breath) {
    base.stages.fragment = "mushroom_glow";
    base.custom = {Vec4{0, 1, breath, 0}};
    return base;
}

void set_seconds(Material& material, float seconds) {
    if (material.stages.vertex == "grass_wind" || material.stages.vertex == "mist") material.custom[1].w = seconds;
    if (is_pool(material)) material.custom[2].x = seconds;
    if (material.stages.fragment == "mushroom_glow") material.custom[0].x = seconds;
}

void set_bodies(Material& material, std::span<const Vec3> feet) {
    if (material.stages.vertex != "mist") return;
    for (std::size_t i = 3; i < material.custom.size(); ++i)
        material.custom[i] = i - 3 < feet.size() ? with_w(feet[i - 3], 1) : Vec4{};
}

void set_room_light(Material& material, float light) {
    if (is_pool(material)) material.custom[2].y = light;
}

}  // namespace brenic
