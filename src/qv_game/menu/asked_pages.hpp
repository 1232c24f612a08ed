#pragma once

#include "qv_game/cli/launch.hpp"
#include "qv_game/menu/menu.hpp"

namespace qv_game {

// Chooses and opens what the command line asks for. None of it is saved.
void open_requested_pages(Menu& menu, const cli::Launch& launch);

}  // namespace qv_game
