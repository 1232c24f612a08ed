#pragma once

#include <cstdint>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

// What bullets and beams have in common: how hard they hit, and what they bounce off.
namespace qv_sim::game {

// Marks the numbers of shots and grenades that a replica predicts for its own fighter. They are ticks; the numbers of
// the authority come from a counter.
inline constexpr std::uint32_t predicted = std::uint32_t{1} << 31;

struct ShotHit {
    config::Weapon weapon{};
    float flown = 0;  // metres from the shooter's eyes, bounces included
    float power = 1;
    bool hot = false;
    bool head = false;
    bool bounced = false;
};
std::int32_t shot_damage(const Sim& sim, const ShotHit& hit);

bool is_headshot(const Sim& sim, FighterId fighter, Vec3 point);

// Queues the hit of a bullet or beam on a fighter or its shield. Pellets of one shot that land in the same tick are one
// hit, and a crystal skin softens all of them together.
void queue_hit(Sim& sim, Damage damage);

// Shots bounce off crystals, but only once.
bool bounces_off(const Sim& sim, const arena::Hit& wall, Vec3 direction);
Vec3 reflect_direction(const arena::Hit& wall, Vec3 direction);
inline constexpr float off_crystal = 0.001f;  // metres between the crystal and the next leg, so as not to hit it again

}  // namespace qv_sim::game
