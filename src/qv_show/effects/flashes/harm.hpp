#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// What one sees of a blow, of a skin that breaks, and of guardians that are hurt.
namespace qv_show::effects {

// The way of a blade through the air, in its own light. From its own eyes one sees a blade too near for that.
void slash(const Moment& moment, FighterId fighter);
// A blade or a stock lands: bullets tell by themselves where they end.
void struck(Moment moment, const Damaged& harm);
// The skin of a Geode takes one shot and flies off in splinters.
void shatter(const Moment& moment, FighterId fighter);

void wound(const Moment& moment, GuardianId guardian);
// The darkness of a guardian falls in on itself, and its light gets out.
void collapse(const Moment& moment, const Body& guardian);

}  // namespace qv_show::effects
