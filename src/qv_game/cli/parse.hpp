#pragma once

#include <expected>
#include <span>
#include <string>

#include "qv_game/cli/args.hpp"

namespace qv_game::cli {

// Why the program ends instead of starting: a fault, or the help that was asked for.
struct Stop {
    std::string text;  // with a line feed at its end
    int exit_code = 2;
};

// `arguments` without the program's path.
std::expected<Args, Stop> parse(std::span<const char* const> arguments);

// An error in what was typed, in the same form as those of `parse`.
Stop usage_error(std::string_view message);

}  // namespace qv_game::cli
