#pragma once

#include <vector>

#include "qv_game/cli/option.hpp"

namespace qv_game::cli {

// Every option, in the order of the help.
std::vector<Option> all_options();

// The options under each heading of the help.
std::vector<Option> picture_options();
std::vector<Option> poster_options();
std::vector<Option> scene_options();
std::vector<Option> dump_options();
std::vector<Option> match_options();
std::vector<Option> view_options();
std::vector<Option> player_options();
std::vector<Option> phone_options();
std::vector<Option> camera_options();
std::vector<Option> film_options();
std::vector<Option> sound_options();
std::vector<Option> menu_options();
std::vector<Option> replay_options();
std::vector<Option> model_options();
std::vector<Option> sky_options();
std::vector<Option> net_options();

std::span<const Word> race_choices();

}  // namespace qv_game::cli
