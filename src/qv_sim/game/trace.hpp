#pragma once

#include <optional>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/struck.hpp"

namespace qv_sim::game {

struct TraceRules {
    FighterId shooter = no_fighter;  // never hit, nor are its helpers
    FighterId spared = no_fighter;   // nor this one
    bool spare_allies = false;
    bool guardian_shields = true;
};
struct TraceHit {
    Struck struck;
    float distance = 0;
    std::optional<arena::Hit> wall;  // set if it is a part of the arena
};

// The first thing in the way of an attack: arena, panes, shields, fighters, guardians and helpers. `direction` is a
// unit vector. The distance is `length` if nothing is hit.
TraceHit trace(const Sim& sim, arena::For purpose, Vec3 from, Vec3 direction, float length, const TraceRules& rules);

// The same, but only for the arena and the panes.
TraceHit trace_walls(const Sim& sim, arena::For purpose, Vec3 from, Vec3 direction, float length, FighterId attacker);

// Whether no wall covers the middle of a fighter from an enemy's shot.
bool can_hit(const Sim& sim, FighterId shooter, Vec3 from, FighterId target);

// The nearest fully open photon shield that stops a segment, except that of `excluded`.
struct ShieldHit {
    FighterId holder = no_fighter;
    float distance = 0;
};
std::optional<ShieldHit> first_shield(const Sim& sim, Vec3 from, Vec3 to, FighterId excluded);
Vec3 shield_facing(const Fighter& holder);

// A body as attacks find it.
struct Target {
    Vec3 feet, up;
    float radius = 0, height = 0;
    bool crouched = false;

    Vec3 middle() const { return feet + up * (height / 2); }
    Vec3 low() const { return feet + up * radius; }  // the ends of the capsule's axis
    Vec3 high() const { return feet + up * (height - radius); }
};
Target target_of(const Sim& sim, const Fighter& fighter);  // its statue while it has one
Target target_of(const Sim& sim, const Guardian& guardian);
Target target_of(const Sim& sim, const Helper& helper);

// Where a ray meets a body; `direction` is a unit vector.
std::optional<float> cast_at(const Target& target, Vec3 from, Vec3 direction, float length);
// … and the round shield of a guardian, while that is open and the ray comes from outside.
std::optional<float> cast_at_shield(const Sim& sim, const Guardian& guardian, Vec3 from, Vec3 direction, float length);

}  // namespace qv_sim::game
