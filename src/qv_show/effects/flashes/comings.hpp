#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// Short effects where somebody or something appears, disappears, or is healed.
namespace qv_show::effects {

// Light leaves the body of a fighter who dies.
void perish(const Moment& moment, FighterId fighter);
// A pillar of light sets down a fighter who respawns.
void arrive(const Moment& moment, FighterId fighter);
void mend(const Moment& moment, const Healed& healed);
void take_up(const Moment& moment, FighterId fighter);  // an item

// At both ends of a passage through a wall, or of a jump in the Quantum Field.
void pass(const Moment& moment, const WallPassed& passed);
void pass(const Moment& moment, const Jumped& jump);

// A copy or an agent disappears.
void vanish(const Moment& moment, const HelperGone& gone);
// Something that the eraser removes collapses.
void erase(const Moment& moment, Vec3 point);

}  // namespace qv_show::effects
