#pragma once

#include "qv_game/cli/launch.hpp"
#include "qv_game/menu/menu.hpp"

namespace qv_game {

// What the command line wants to be chosen and open from the start. Nothing of it is kept.
void open_asked(Menu& menu, const cli::Launch& launch);

}  // namespace qv_game
