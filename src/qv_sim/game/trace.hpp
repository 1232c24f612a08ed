#pragma once

#include <optional>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/struck.hpp"

namespace qv_sim::game {

struct TraceRules {
    FighterId shooter = no_fighter;  // never hit
    FighterId spared = no_fighter;   // nor this one
    bool spare_allies = false;
    bool guardian_shields = true;
};
struct TraceHit {
    Struck struck;
    float distance = 0;
    std::optional<arena::Hit> wall;  // of the arena, when that was met
};

// The first thing on the way from a point: arena, panes, shields, fighters, guardians and helpers. `direction` is a
// unit vector.
TraceHit trace(const Sim& sim, Vec3 from, Vec3 direction, float length, const TraceRules& rules);

// The nearest photon shield that stops a segment, open whole and not `excluded`'s.
struct ShieldHit {
    FighterId holder = no_fighter;
    float distance = 0;
};
std::optional<ShieldHit> first_shield(const Sim& sim, Vec3 from, Vec3 to, FighterId excluded);

}  // namespace qv_sim::game
