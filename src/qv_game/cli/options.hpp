#pragma once

#include <vector>

#include "qv_game/cli/option.hpp"

namespace qv_game::cli {

// Every option, in the order of the help. Groups of options stand in files of their own.
std::vector<Option> all_options();

std::vector<Option> picture_options();
std::vector<Option> scene_options();
std::vector<Option> match_options();
std::vector<Option> view_options();
std::vector<Option> page_options();
std::vector<Option> film_options();
std::vector<Option> machine_options();
std::vector<Option> net_options();
std::vector<Option> dump_options();
std::vector<Option> model_options();
std::vector<Option> sky_options();

std::span<const Word> race_choices();

}  // namespace qv_game::cli
