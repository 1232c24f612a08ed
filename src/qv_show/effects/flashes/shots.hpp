#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_sim/sim/event.hpp"

// What one sees of a shot: the flash, the bullet on its way, the trace of a beam, and what it does where it ends.
namespace qv_show::effects {

// The muzzles of all who are seen, as far as they are known.
using Muzzles = std::span<const std::optional<fighters::HandPoint>>;
inline Muzzles muzzles_of(const fighters::HandPoints* hands) { return hands ? Muzzles(hands->all) : Muzzles(); }

// Whether the player, who still fights, looks at the whole Cube: where others shoot from, he must not see there.
bool shows_map(const Scene& scene);

void flash(const Moment& moment, const Muzzles& muzzles, const Shot& shot);
void impact(const Moment& moment, const BulletEnd& end);
// A beam starts at the eyes: moves that to where the weapon is now.
void leave_muzzle(const Scene& scene, Vec3 muzzle, Beam& beam);
// Before one's own eyes it goes along with them, but not with the weapon: `muzzle` is where they saw that at the shot.
void trace(const Moment& moment, const std::optional<Vec3>& muzzle, const Beam& beam);
// A line of light that is thick enough to be seen from afar; `left` of its strength.
void line(const Moment& moment, Vec3 from, Vec3 to, Vec3 colour, float left);

void show_bullets(const Scene& scene, const Muzzles& muzzles, Glows& glows);

}  // namespace qv_show::effects
