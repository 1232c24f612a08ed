#include "qv_sim/game/garden.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::PropKind;

constexpr std::uint64_t vine_domain = 257;
constexpr float still = 1e-4f;  // (m/s)² that still count as standing

bool moves(const Fighter& fighter) {
    const auto& motion = fighter.motion;
    const Vec3 along = motion.velocity - motion.up * dot(motion.velocity, motion.up);
    return dot(along, along) > still;
}

// The first plant that reaches the fighter.
const arena::Piece* stinging_piece(const Sim& sim, const arena::Site& here, const Fighter& fighter) {
    const auto [radius, height] = body(sim, fighter);
    const Vec3 feet = fighter.motion.position, up = fighter.motion.up;
    const Vec3 low = arena::room_coords(here, fighter.room, feet + up * radius);
    const Vec3 high = arena::room_coords(here, fighter.room, feet + up * (height - radius));
    for (const auto& piece : sim.arena->layouts[fighter.room].pieces) {
        if (piece.prop != PropKind::ThornHedge && piece.prop != PropKind::FlyTrap) continue;
        if (geom::nearest(piece.solid, low, high).distance - radius < sim.config->biomes.garden.sting_range)
            return &piece;
    }
    return nullptr;
}

bool host_lives_in(const Sim& sim, Room room) {
    return std::ranges::any_of(sim.fighters, [&](const Fighter& fighter) {
        return fighter.is_alive() && fighter.room == room && is_host(sim, fighter, Biome::Garden);
    });
}

// A fighter's counters restart in every Garden room.
void reset_on_room_change(const Sim& sim, const Fighter& fighter, GardenState& state) {
    const bool in_garden = fighter.is_alive() && biome_of(sim, fighter.room) == Biome::Garden;
    const auto room = in_garden ? std::optional(fighter.room) : std::nullopt;
    if (state.room == room) return;
    state.room = room;
    state.grabs = 0;
    state.run_ticks = 0;
}

bool stands_on_clearing(const Sim& sim, const Fighter& fighter) {
    const auto* zone = zone_at(sim, fighter.room, fighter.motion.position);
    return zone && zone->kind == config::ZoneKind::Clearing;
}

void try_to_grab(Sim& sim, const Fighter& fighter, GardenState& state) {
    const auto& garden = sim.config->biomes.garden;
    if (++state.run_ticks < garden.vine_interval) return;
    state.run_ticks = 0;
    const float chance = garden.vine_chances[std::min<std::size_t>(state.grabs, garden.vine_chances.size() - 1)];
    auto stream = rng::Stream::keyed(sim.seed, vine_domain, std::uint64_t{sim.tick} * 65536 + fighter.number);
    if (!(chance > stream.unit())) return;

    if (state.grabs < 255) ++state.grabs;
    const Tick hold = qv_base::add_ticks(garden.vine_hold, 1);
    state.held_until = qv_base::add_ticks(sim.tick, hold);
    apply_effect(sim, fighter.number, fighter.number, EffectKind::rooted, 1, hold);
    sim.events.push_back(VinesGrabbed{fighter.number});
    sim.damage.push_back({.target = fighter.number,
                          .amount = hundredths(garden.vine_damage),
                          .from = fighter.motion.position,
                          .cause = by_nobody(CauseKind::vines)});
}

}  // namespace

void sting_guests(Sim& sim) {
    const auto& garden = sim.config->biomes.garden;
    const auto here = site(sim);
    for (const auto& fighter : sim.fighters) {
        if (!fighter.is_standing() || biome_of(sim, fighter.room) != Biome::Garden) continue;
        auto& stung_at = sim.biomes->garden[fighter.number].stung_at;
        if (stung_at && qv_base::ticks_between(*stung_at, sim.tick) < garden.sting_interval) continue;
        if (is_host(sim, fighter, Biome::Garden) || !moves(fighter)) continue;
        const auto* piece = stinging_piece(sim, here, fighter);
        if (!piece) continue;
        stung_at = sim.tick;
        sim.damage.push_back(
            {.target = fighter.number,
             .amount = hundredths(garden.sting_damage),
             .from = arena::floor_point(here, fighter.room, {piece->solid.center.x, piece->solid.center.y}),
             .cause = by_nobody(CauseKind::nettles)});
    }
}

void grab_runners(Sim& sim) {
    for (const auto& fighter : sim.fighters) {
        auto& state = sim.biomes->garden[fighter.number];
        reset_on_room_change(sim, fighter, state);
        if (!state.room || state.ran_at != sim.tick || fighter.fall || is_host(sim, fighter, Biome::Garden)) continue;
        if (host_lives_in(sim, *state.room) && !stands_on_clearing(sim, fighter)) try_to_grab(sim, fighter, state);
    }
}

}  // namespace qv_sim::game
