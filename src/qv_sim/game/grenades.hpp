#pragma once

#include <optional>
#include <vector>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Grenades in hands, in flight and on the floor: they bounce, come to rest, go off.
void fly_grenades(Sim& sim, TickContext& tick);

// A grenade leaves the hand that holds it turned on, as its fighter aims.
void throw_from_hand(Sim& sim, const TickContext& tick, Fighter& fighter);

// A fighter that dies or falls lets go of the grenade that is turned on in its hand.
void drop_grenade(Sim& sim, Fighter& fighter);

// The next blast of all.
Tick next_blast(const Sim& sim);

// A point a tick, until it lies still or goes off. Only walls and floors turn it aside.
struct GrenadePath {
    std::vector<Vec3> points;
    std::optional<Vec3> rest_normal;
};
GrenadePath grenade_path(const Sim& sim, Vec3 from, Vec3 velocity, Tick ticks, FighterId thrower = no_fighter);
// Where a grenade would fly that the fighter threw as soon as it can.
GrenadePath throw_preview(const Sim& sim, const Fighter& fighter);

}  // namespace qv_sim::game
