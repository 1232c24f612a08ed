#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// Effects of blows, of a skin that breaks, and of guardians that are hurt.
namespace qv_show::effects {

// The path of a blade through the air, in its own light. Not shown in first person, where the blade is too near.
void slash(const Moment& moment, FighterId fighter);
// A blade or a rifle butt hits. Bullets have events of their own for that.
void show_melee_hit(Moment moment, const Damaged& harm);
// The skin of a Geode takes one shot and flies off in splinters.
void show_skin_break(const Moment& moment, FighterId fighter);

void show_guardian_hit(const Moment& moment, GuardianId guardian);
// The darkness of a dead guardian collapses, and its light escapes.
void show_guardian_death(const Moment& moment, const Body& guardian);

}  // namespace qv_show::effects
