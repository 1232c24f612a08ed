#pragma once

#include <cstddef>
#include <optional>

#include "qv_cube/move.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {

// What the phases of one tick leave for each other. It ends with the tick.
struct TickContext {
    std::optional<FighterId> own = {};            // in a replica: the one fighter that acts
    std::size_t first_event = 0;                  // of this tick, in Sim::events
    std::size_t first_new_bullet = 0;             // fired in this tick, in Sim::bullets
    std::optional<qv_cube::Move> committed = {};  // the turn of a layer that this tick completed …
    FighterSet carried = {};                      // … and who stood in the layer

    bool is_replica() const { return own.has_value(); }

    // Whether this tick runs the rules for a fighter. A replica only does so for its own.
    bool acts(FighterId fighter) const { return !own || *own == fighter; }
};

}  // namespace qv_sim::sim
