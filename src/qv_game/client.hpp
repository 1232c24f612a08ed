#pragma once

#include <span>

namespace qv_game {

// The whole client, from its command line to its exit code. The first argument is the program's path.
int run_client(std::span<const char* const> arguments);

}  // namespace qv_game
