#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_game {

// What a battle reads of the session's match.
struct NetMatch {
    const qv_sim::sim::Sim* sim() const { return nullptr; }
};

}  // namespace qv_game
