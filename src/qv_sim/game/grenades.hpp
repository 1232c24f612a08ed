#pragma once

#include <optional>
#include <vector>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Grenades in hands, in flight and on the floor: they bounce, come to rest, go off.
void fly_grenades(Sim& sim, TickContext& tick);

// Throws the live grenade that a fighter holds, in the direction of its aim.
void throw_from_hand(Sim& sim, const TickContext& tick, Fighter& fighter);

// A fighter that dies or falls drops the live grenade in its hand.
void drop_grenade(Sim& sim, Fighter& fighter);

// When the next grenade goes off, wherever it is.
Tick next_blast(const Sim& sim);

// One point per tick, until the grenade rests or goes off. Only walls and floors deflect it.
struct GrenadePath {
    std::vector<Vec3> points;
    std::optional<Vec3> rest_normal;
};
GrenadePath grenade_path(const Sim& sim, Vec3 from, Vec3 velocity, Tick ticks, FighterId thrower = no_fighter);
// The path of a grenade if the fighter throws it as soon as possible.
GrenadePath throw_preview(const Sim& sim, const Fighter& fighter);

}  // namespace qv_sim::game
