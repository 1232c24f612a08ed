#pragma once

#include <expected>
#include <optional>
#include <string>

#include "qv_game/cli/args.hpp"
#include "qv_game/cli/effects.hpp"
#include "qv_show/post_level.hpp"

namespace qv_game::cli {

// The checked form of the command line.
struct Launch {
    Args args;
    std::optional<EffectSet> effects;         // of the cube scene, if --fx was given
    std::optional<qv_show::PostLevel> level;  // of the other scenes, if --fx was given
};

// The error is for the player. Nothing has been opened yet.
std::expected<Launch, std::string> check_launch(Args args);

}  // namespace qv_game::cli
