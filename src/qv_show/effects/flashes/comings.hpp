#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// Short effects where somebody or something appears, disappears, or is healed.
namespace qv_show::effects {

// Light leaves the body of a fighter who dies.
void show_death(const Moment& moment, FighterId fighter);
// A pillar of light sets down a fighter who respawns.
void show_respawn(const Moment& moment, FighterId fighter);
void show_healing(const Moment& moment, const Healed& healed);
void show_pickup(const Moment& moment, FighterId fighter);  // an item

// At both ends of a passage through a wall, or of a jump in the Quantum Field.
void show_passage(const Moment& moment, const WallPassed& passed);
void show_passage(const Moment& moment, const Jumped& jump);

// A copy or an agent disappears.
void show_helper_gone(const Moment& moment, const HelperGone& gone);
// An implosion where the eraser removes something.
void show_erasure(const Moment& moment, Vec3 point);

}  // namespace qv_show::effects
