#pragma once

#include "qv_game/cli/args.hpp"
#include "qv_game/menu/menu.hpp"

namespace qv_game {

// The pages that the command line wants to see from the start. Nothing of it is kept.
void open_asked(Menu& menu, const cli::Args& args, bool begins_with_menu);

}  // namespace qv_game
