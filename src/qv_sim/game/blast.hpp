#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

struct Blast {
    Vec3 at;
    FighterId owner = no_fighter;
    bool hot = false;
};

// Hurts everybody in range, its owner too, and less with distance. Walls and photon shields protect.
void blast(Sim& sim, const Blast& blast);

}  // namespace qv_sim::game
