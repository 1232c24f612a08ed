#include "qv_game/hud/map.hpp"

#include <algorithm>
#include <cmath>

#include "qv_game/hud/facing.hpp"
#include "qv_game/words.hpp"
#include "qv_show/biomes.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

using qv_cube::Cube;

// The rooms that go dark next, once that is announced. In the last seconds their signs blink.
RoomSet dark_next(const Sim& sim) {
    constexpr Tick blinks_for = 300, blink = 30;
    for (const Blackout& blackout : sim.calendar->blackouts) {
        if (blackout.at <= sim.tick) continue;
        if (blackout.announce > sim.tick) return {};
        const Tick left = blackout.at - sim.tick;
        return left <= blinks_for && left % blink < blink / 2 ? RoomSet{} : blackout.rooms;
    }
    return {};
}

// The Cube after the turn that is announced, or under way.
std::optional<Cube> cube_next(const Sim& sim) {
    for (const Twist& twist : sim.calendar->twists) {
        if (twist.commit <= sim.tick) continue;
        if (twist.announce > sim.tick) return {};
        Cube next = sim.cube;
        qv_cube::turn(next, twist.move);
        return next;
    }
    return {};
}

}  // namespace

MapView map_of(const Scene& scene, const Fighter& fighter, Vec3 up) {
    const Sim& sim = scene.sim;
    const Cube& cube = sim.cube;
    const int size = cube.size;
    const qv_cube::Face face = qv_cube::face_of(cube, fighter.room);
    const bool outside = scene.eye.outside >= 0.5f;
    const auto seen = [&](Vec3 way) { return engine::rotate(scene.eye.place.rotation, way); };
    const Vec3 look = outside ? scene.frame.fighters[fighter.number].facing : seen({0, 0, -1});
    const auto facing = qv_film::turn_axes(face, outside ? seen({0, 1, 0}) : up);
    const auto& [normal, forward, right] = facing;
    const auto colour = [&](std::optional<Room> room) {
        if (!room) return Vec4{0.8f, 0.84f, 0.92f, 0.32f};
        const Vec4 lit = biome_colour(sim.arena->layouts[*room].biome);
        const float light = sim.lit.has(*room) ? 1 : 0.3f;
        return Vec4{lit.x * light, lit.y * light, lit.z * light, 1};
    };

    RoomSet guarded;
    for (const Guardian& guardian : sim.guardians->all) guarded.add(guardian.room);
    MapView map{.size = size};
    const RoomSet dark = dark_next(sim);
    const std::optional<Cube> next = cube_next(sim);
    const auto last = static_cast<float>(size - 1);
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column) {
            const Vec3 middle = normal * last + right * static_cast<float>(2 * column + 1 - size) +
                                forward * static_cast<float>(size - 1 - 2 * row);
            const auto room = room_at(cube, face, middle);
            const std::string_view letters = room ? qv_show::look_of(sim.arena->layouts[*room].biome).letters : "";
            map.cells.push_back({.colour = colour(room),
                                 .letters = std::string(named("biome.letters", letters)),
                                 .own = room == fighter.room,
                                 .goes_dark = room && dark.has(*room),
                                 .changes = next && room_at(*next, face, middle) != room,
                                 .guarded = room && guarded.has(*room)});
        }
    const auto around = rooms_around(cube, facing);
    for (std::size_t i = 0; i < around.size(); ++i)
        for (const auto room : around[i])
            map.neighbours[i].push_back({colour(room), room && dark.has(*room), room && guarded.has(*room)});

    // Counted in rooms from the upper left corner. A fighter who walks around an edge stays on the face until he is
    // past it.
    const float half = scene.frame.shape.room_size * static_cast<float>(size) / 2;
    const auto spot = [&](Vec3 point) {
        // Never on the line between two rooms.
        const auto along = [&](float way) {
            const float at = std::clamp((way / half + 1) / 2, 0.0f, 0.9999f) * static_cast<float>(size);
            return std::floor(at) + std::clamp(at - std::floor(at), 0.16f, 0.84f);
        };
        return Vec2{along(dot(point, right)), along(-dot(point, forward))};
    };
    map.own = spot(fighter.motion.position);
    map.heading = std::atan2(dot(look, right), dot(look, forward));
    constexpr Vec4 enemy{1, 0.2f, 0.15f, 1};
    if (!outside)
        for (const FighterId found : qv_sim::game::revealed_to(sim, fighter.number))
            if (const Fighter& other = sim.fighters[found];
                other.in_play && !other.unseen && qv_cube::face_of(cube, other.room) == face)
                map.mates.push_back({spot(other.motion.position), enemy});
    if (sim.team_size > 1)
        for (const Fighter& mate : sim.fighters) {
            const Vec3 side = normal_of(qv_cube::face_of(cube, mate.room));
            const bool behind_the_cube = dot(side, normal) < -0.5f;
            if (mate.number == fighter.number || mate.team != fighter.team || !mate.in_play || behind_the_cube)
                continue;
            // A partner on another face is shown beside the edge that leads there.
            constexpr float off = 0.04f;
            const auto count = static_cast<float>(size);
            Vec2 at = spot(mate.motion.position);
            if (const float over = dot(side, right); over != 0) at.x = over > 0 ? (1 + off) * count : -off * count;
            if (const float over = dot(side, forward); over != 0) at.y = over > 0 ? -off * count : (1 + off) * count;
            const float health = static_cast<float>(mate.health) / static_cast<float>(std::max(mate.full_health, 1));
            map.mates.push_back({at, mate.fall ? Vec4{0.85f, 0.22f, 0.32f, 1} : parts::health_colour(health)});
        }
    return map;
}

}  // namespace qv_game
