#pragma once

#include <optional>

#include "qv_game/cli/launch.hpp"

namespace qv_game {

// Runs that show nothing: prints a match or a film as text, or writes it to a file. Returns the exit code, or none if
// there is something to show.
std::optional<int> write_text_output(const cli::Launch& launch);

}  // namespace qv_game
