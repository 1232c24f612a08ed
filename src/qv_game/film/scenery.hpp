#pragma once

#include "qv_film/run.hpp"
#include "qv_show/tape.hpp"

namespace qv_game {

// What a film's camera rides with and looks at, as a picture shows it. Both have to outlive it.
qv_film::Scenery scenery_of(const qv_show::TapeFrame& frame, const qv_sim::arena::Arena& arena);

}  // namespace qv_game
