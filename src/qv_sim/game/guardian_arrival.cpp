#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_cube/lit_rooms.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/map/rooms.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// Guardians come out of dark rooms beside lit ones, from the first room that goes dark until the Cube is solved.
namespace qv_sim::game {
namespace {

constexpr std::uint64_t room_domain = 275;
constexpr Tick line_time = 300;

std::size_t max_alive(const Sim& sim) {
    const auto& guardian = sim.config->guardian;
    if (!config::traits_of(sim.mode->kind).guardians || sim.cube.size < guardian.min_cube) return 0;
    const auto step = static_cast<std::size_t>(sim.cube.size - guardian.min_cube);
    return guardian.alive[std::min(step, guardian.alive.size() - 1)];
}

std::optional<Room> pick_room(const Sim& sim) {
    std::vector<Room> rooms;
    for (const Room room : qv_cube::all_rooms(sim.cube.size))
        if (map::dark_beside_lit(sim.cube, sim.lit, room)) rooms.push_back(room);
    if (rooms.size() > 1 && sim.guardians->last_room) std::erase(rooms, *sim.guardians->last_room);
    if (rooms.empty()) return std::nullopt;
    return rng::Stream::keyed(sim.seed, room_domain, sim.guardians->appeared).pick(rooms);
}

bool has_fallen_ally(const Sim& sim, const Fighter& fighter) {
    return std::ranges::any_of(sim.fighters, [&](const Fighter& other) {
        return other.is_alive() && other.fall && are_allies(sim, fighter.number, other.number);
    });
}

void warn_neighbours(Sim& sim, Room room) {
    RoomSet near{room};
    for (const auto& neighbour : qv_cube::neighbours(sim.cube, room)) near.add(neighbour.room);
    Audience audience{.kind = AudienceKind::set};
    for (const auto& fighter : sim.fighters)
        if (fighter.is_alive() && near.has(fighter.room) && !has_fallen_ally(sim, fighter))
            audience.set.add(fighter.number);
    if (audience.set.empty()) return;
    say(sim, {.slot = LineSlot::alert,
              .style = LineStyle::warning,
              .text = "A guardian of the universe came out nearby",
              .until = qv_base::add_ticks(sim.tick, line_time),
              .audience = audience});
}

void spawn_guardian(Sim& sim, Room room) {
    auto& guardians = *sim.guardians;
    if (guardians.appeared < 65535) ++guardians.appeared;
    guardians.last_room = room;
    const auto here = site(sim);
    const float middle = sim.arena->shape.room_size / 2;
    const Vec3 point = arena::marker_point(here, room, arena::Marker::Spawn);
    const Vec3 way = arena::floor_point(here, room, {middle, middle}) - point;

    auto guardian = make_guardian(sim, GuardianId(guardians.appeared), point, way);
    guardian.sense_in = rise_time;
    guardians.all.push_back(std::move(guardian));
    sim.events.push_back(GuardianCame{guardian.number, room, point});
    warn_neighbours(sim, room);
}

}  // namespace

void schedule_guardian(Sim& sim) {
    auto& guardians = *sim.guardians;
    if (!guardians.started || guardians.closed) return;
    const Tick due = qv_base::add_ticks(sim.tick, sim.config->guardian.respawn_delay);
    guardians.due.insert(std::ranges::upper_bound(guardians.due, due), due);
}

void spawn_guardians(Sim& sim, TickContext&) {
    const std::size_t most = max_alive(sim);
    auto& guardians = *sim.guardians;
    if (most == 0 || guardians.closed) return;
    if (sim.tick >= sim.mode->plan.solved_at) {
        guardians.closed = true;
        guardians.due.clear();
        return;
    }
    if (sim.darkened == 0) return;
    if (!guardians.started) guardians.due = {sim.tick};
    guardians.started = true;

    while (!guardians.due.empty() && guardians.due.front() <= sim.tick) {
        if (guardians.all.size() < most) {
            const auto room = pick_room(sim);
            if (!room) return;  // it waits for one
            spawn_guardian(sim, *room);
            if (guardians.all.size() + guardians.due.size() - 1 < most) schedule_guardian(sim);
        }
        guardians.due.erase(guardians.due.begin());
    }
}

}  // namespace qv_sim::game
