#pragma once

#include <optional>

#include "qv_game/cli/launch.hpp"

namespace qv_game {

// Runs that show nothing: what a match or a film is told as, printed or written to a file. Gives the exit code; none if
// there is something to show.
std::optional<int> tell(const cli::Launch& launch);

}  // namespace qv_game
