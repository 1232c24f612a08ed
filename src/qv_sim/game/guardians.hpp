#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_sim::game {

// Phases, in the order of the tick.
void spawn_guardians(Sim& sim, TickContext& tick);
void think_guardians(Sim& sim, TickContext& tick);
void walk_guardians(Sim& sim, TickContext& tick);
void run_guardian_attacks(Sim& sim, TickContext& tick);
void wound_guardians(Sim& sim, TickContext& tick);
void remove_dead_guardians(Sim& sim, TickContext& tick);

inline constexpr std::uint16_t rise_time = 90;  // ticks in which a guardian comes out and does nothing else

// Schedules the next guardian, which comes out after the respawn delay.
void schedule_guardian(Sim& sim);

// A guardian that stands at a point of the floor and acts at once. The caller adds it to the match.
Guardian make_guardian(const Sim& sim, GuardianId number, Vec3 point, Vec3 facing);
Guardian* find_guardian(Sim& sim, GuardianId number);

std::int32_t full_guardian_health(const Sim& sim);
Vec3 middle(const Sim& sim, const Guardian& guardian);
Vec3 eyes(const Sim& sim, const Guardian& guardian);

// Where it can aim its beam now. None unless its target is in clear view and too far away for a blow.
std::optional<Vec3> beam_aim(const Sim& sim, const Guardian& guardian);

// All hits on a guardian's body, and all on its open shield. Pellets of one shot count as one wound, and with `merges`
// as one hit on the shield.
void hit_guardian(Sim& sim, const Guardian& guardian, const Cause& cause, std::int32_t amount,
                  std::optional<std::uint32_t> shot = std::nullopt);
void hit_guardian_shield(Sim& sim, const Guardian& guardian, const Cause& cause, std::int32_t amount, Vec3 point,
                         std::uint32_t shot, bool merges);

// After a layer has turned, every guardian looks up its room and plans a new route.
void reroute_guardians(Sim& sim);

}  // namespace qv_sim::game
