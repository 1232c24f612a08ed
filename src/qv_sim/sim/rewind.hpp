#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/movement/motion.hpp"

namespace qv_sim::sim {

struct Pose {
    movement::Motion motion;
    bool in_play = false;
};

// The last poses of every fighter, so that a shot is judged by what its shooter saw. A match without lag keeps none.
struct Rewind {
    std::uint8_t depth = 0;   // in ticks
    std::uint8_t head = 0;    // the slot that the next tick fills
    std::uint8_t filled = 0;  // slots that hold a tick
    std::vector<Pose> poses;  // slot after slot, by fighter
    std::vector<Pose> saved;  // the present, while a shot is fired into the past
};

}  // namespace qv_sim::sim
