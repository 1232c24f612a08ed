#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_sim/sim/event.hpp"

// Effects of shots: the muzzle flash, the bullet in flight, the trace of a beam, and the impact.
namespace qv_show::effects {

// The muzzles of fighters by their numbers, as far as they are known.
using Muzzles = std::span<const std::optional<fighters::HandPoint>>;
inline Muzzles muzzles_of(const fighters::HandPoints* hands) { return hands ? Muzzles(hands->all) : Muzzles(); }

// Whether a player who is still alive looks at the whole Cube. He must not see there where others shoot from.
bool shows_map(const Scene& scene);

void flash(const Moment& moment, const Muzzles& muzzles, const Shot& shot);
void impact(const Moment& moment, const BulletEnd& end);
// Moves the start of a beam from the eyes to the muzzle.
void start_at_muzzle(const Scene& scene, Vec3 muzzle, Beam& beam);
// In first person a beam moves with the eyes, but not with the weapon: `muzzle` is relative to the eyes at the shot.
void trace(const Moment& moment, const std::optional<Vec3>& muzzle, const Beam& beam);
// A line of light that is thick enough to be seen from afar; `left` of its strength.
void line(const Moment& moment, Vec3 from, Vec3 to, Vec3 colour, float left);

void show_bullets(const Scene& scene, const Muzzles& muzzles, Glows& glows);

}  // namespace qv_show::effects
