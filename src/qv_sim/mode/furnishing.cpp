#include "qv_sim/mode/furnishing.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::mode {

using config::GameMode;

namespace {

constexpr float wall_thickness = 1;
constexpr float wall_height = 6;

arena::Piece box(config::PropKind prop, Vec2 at, Vec3 size) {
    const geom::Solid solid{geom::Form::Box, 2, {at.x, at.y, size.z / 2}, size * 0.5f, {}};
    return {prop, solid, arena::Material::Plain, arena::cover_of(size.z)};
}

// Walls on the sides where a room of the small Cube would lead out of the rooms that are played in.
std::vector<arena::Piece> closing_walls(const config::Config& config, Room room, const RoomSet& open) {
    const float side = config.arena.room_flat_size;
    const auto shape = geom::make_shape(2, side, config.arena.edge_radius);
    const auto frame = map::room_frame(shape, config.arena, room);
    std::vector<arena::Piece> walls;
    for (const auto& next : qv_cube::neighbours(qv_cube::Cube{}, room)) {
        if (open.has(next.room)) continue;
        const float border = next.border == qv_cube::Border::ridge ? side : 0;
        const bool across_u = next.axis == frame.axis[0];
        walls.push_back(across_u
                            ? box(config::PropKind::Wall, {border, side / 2}, {wall_thickness, side, wall_height})
                            : box(config::PropKind::Wall, {side / 2, border}, {side, wall_thickness, wall_height}));
    }
    return walls;
}

RoomSet set_of(std::span<const Room> rooms) {
    RoomSet set;
    for (const Room room : rooms) set.add(room);
    return set;
}

std::vector<worldgen::Room> training_rooms(const MatchSetup& setup, std::span<const config::Biome> biomes) {
    auto rooms = worldgen::generate_rooms(setup.size, *setup.config, biomes, setup.seed);
    const auto home = home_rooms(*setup.config, biomes, setup.player);
    for (const Room room : home) {
        auto pieces = closing_walls(*setup.config, room, set_of(home));
        pieces.push_back(box(config::PropKind::Crate, {16, 4}, {2, 1, 1}));
        rooms[room] = worldgen::furnish_room(setup.size, *setup.config, room, biomes[room], std::move(pieces));
    }
    return rooms;
}

std::vector<worldgen::Room> tutorial_rooms(const MatchSetup& setup, std::span<const config::Biome> biomes) {
    const auto& config = *setup.config;
    const auto& chapter = chapter_of(setup);
    const auto places = lesson_rooms(home_rooms(config, biomes, student_race(setup)).front());
    const auto open = set_of(places);

    const auto variants = worldgen::layout_table(setup.size, config, biomes, setup.seed);
    std::vector<worldgen::Room> rooms;
    for (Room room = 0; room < biomes.size(); ++room) {
        const auto is_here = [&](const config::RoomRef& ref) { return places[slot_of(ref)] == room; };
        if (std::ranges::any_of(chapter.seeded, is_here)) {
            rooms.push_back(
                worldgen::generate_room(setup.size, config, room, biomes[room], variants[room], setup.seed));
            continue;
        }
        std::vector<arena::Piece> pieces;
        for (const auto& spec : chapter.pieces) {
            if (!is_here(spec.room)) continue;
            const auto solid = config::solid_of(spec, config.arena.room_flat_size);
            qv_base::invariant(solid.has_value(), "a piece of the tutorial stands on its floor");
            pieces.push_back({spec.prop, *solid, arena::Material::Plain, arena::cover_of(geom::top(*solid))});
        }
        if (open.has(room)) std::ranges::move(closing_walls(config, room, open), std::back_inserter(pieces));
        rooms.push_back(worldgen::furnish_room(setup.size, config, room, biomes[room], std::move(pieces)));
    }
    return rooms;
}

}  // namespace

std::vector<worldgen::Room> make_rooms(const MatchSetup& setup, std::span<const config::Biome> biomes) {
    if (setup.mode == GameMode::Training) return training_rooms(setup, biomes);
    if (setup.mode == GameMode::Tutorial) return tutorial_rooms(setup, biomes);
    return worldgen::generate_rooms(setup.size, *setup.config, biomes, setup.seed);
}

std::vector<Room> home_rooms(const config::Config& config, std::span<const config::Biome> biomes, config::Race race) {
    const auto home = config.races.race(race).home_biome;
    std::vector<Room> rooms;
    for (Room room = 0; room < biomes.size(); ++room)
        if (biomes[room] == home) rooms.push_back(room);
    if (rooms.empty()) qv_base::invariant_broken(fmt::format("race {} is not of a face", qv_base::name_of(race)));
    return rooms;
}

std::vector<Room> home_rooms(const Sim& sim, config::Race race) {
    std::vector<config::Biome> biomes;
    for (const auto& layout : sim.arena->layouts) biomes.push_back(layout.biome);
    return home_rooms(*sim.config, biomes, race);
}

void remove_core(Sim& sim, Room room) { sim.biomes->radiation.cores[room].reset(); }

}  // namespace qv_sim::mode
