#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/rng/stream.hpp"

// Arenas for tests and benchmarks, with or without things in the way.
namespace qv_sim::arena {

inline constexpr config::ArenaConfig test_config{20, 8, 4, 5, 10, 20};
inline constexpr Body test_fighter{0.4f, 1.8f};

inline std::shared_ptr<const Arena> bare_arena(int size, std::vector<Layout> layouts = {}) {
    const auto rooms = static_cast<std::size_t>(qv_cube::room_count(size));
    layouts.resize(rooms);
    return make_arena(size, test_config, test_fighter, std::move(layouts),
                      std::vector<std::shared_ptr<const nav::Grid>>(rooms));
}

// A room as full as those of a match, with solids of every form, which may overlap.
inline Layout cluttered_room(std::uint64_t seed) {
    auto stream = rng::Stream::from_seed(seed, 0);
    Layout layout;
    layout.markers = {Vec2{4.5f, 4.5f}, Vec2{15, 5}, Vec2{5, 15}};
    for (int i = 0; i < 24; ++i) {
        geom::Solid solid;
        const Vec2 at{stream.range(3, 17), stream.range(3, 17)};
        const float size = stream.range(0.4f, 1.2f), height = stream.range(0.5f, 4);
        switch (i % 4) {
            case 0:
                solid = {
                    geom::Form::Box, 2, {at.x, at.y, height / 2}, {size, stream.range(0.4f, 1.2f), height / 2}, {}};
                break;
            case 1: solid = {geom::Form::Cylinder, 2, {at.x, at.y, height / 2}, {size, size, height / 2}, {}}; break;
            case 2: solid = {geom::Form::Ball, 2, {at.x, at.y, size * 0.4f}, {size, size, size}, {}}; break;
            default: solid = {geom::Form::Cylinder, 0, {at.x, at.y, size / 2}, {1.5f, size / 2, size / 2}, {}};
        }
        if (i % 8 == 0) {
            const auto [sin, cos] = geom::sin_cos_deg(stream.range(0, 90));
            solid.turn = {cos, sin, 0, 1};
        }
        if (length(at - layout.markers[0]) < 2.5f) continue;
        layout.pieces.push_back({config::PropKind::Crate, solid, Material::Plain, cover_of(geom::top(solid))});
    }
    return layout;
}

inline std::shared_ptr<const Arena> cluttered_arena(int size, std::uint64_t seed) {
    std::vector<Layout> layouts;
    for (int room = 0; room < qv_cube::room_count(size); ++room)
        layouts.push_back(cluttered_room(seed * 1000 + static_cast<std::uint64_t>(room)));
    return bare_arena(size, std::move(layouts));
}

}  // namespace qv_sim::arena
