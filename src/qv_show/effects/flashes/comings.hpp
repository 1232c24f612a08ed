#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// What shines for a moment where somebody or something comes, goes, or is made whole.
namespace qv_show::effects {

// Its light leaves the body of who dies.
void perish(const Moment& moment, FighterId fighter);
// A pillar of light sets down who comes back from the dead.
void arrive(const Moment& moment, FighterId fighter);
void mend(const Moment& moment, const Healed& healed);
void take_up(const Moment& moment, FighterId fighter);  // a thing

// At both ends of a way through a wall, or through the Quantum Field.
void pass(const Moment& moment, const WallPassed& passed);
void pass(const Moment& moment, const Jumped& jump);

// A copy or an agent was never there, or is no more.
void vanish(const Moment& moment, const HelperGone& gone);
// What the eraser takes falls in on itself.
void erase(const Moment& moment, Vec3 point);

}  // namespace qv_show::effects
