#pragma once

#include "qv_film/run.hpp"
#include "qv_show/tape.hpp"

namespace qv_game {

// Where rooms and fighters are in the picture, for a film's camera. Both arguments have to outlive the result.
qv_film::Scenery scenery_of(const qv_show::TapeFrame& frame, const qv_sim::arena::Arena& arena);

}  // namespace qv_game
