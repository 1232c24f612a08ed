#pragma once

#include <vector>

#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Grenades in hands, in flight and on the floor: they bounce, come to rest, go off.
void fly_grenades(Sim& sim, TickContext& tick);

// A fighter that dies or falls lets go of the grenade that is turned on in its hand.
void drop_grenade(Sim& sim, Fighter& fighter);

// The next blast of all.
Tick next_blast(const Sim& sim);

// A point a tick, until it lies still or goes off.
struct GrenadePath {
    std::vector<Vec3> points;
    std::optional<Vec3> rest_normal;
};
GrenadePath grenade_path(const Sim& sim, Vec3 from, Vec3 velocity, Tick ticks);

}  // namespace qv_sim::game
