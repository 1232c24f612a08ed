#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "qv_match/spec.hpp"

namespace qv_match {

inline constexpr std::size_t longest_name = 16;

// What is left of a text as the name of a player: letters, digits, "-", ".", "_" and single blanks between them.
std::string clean_name(std::string_view text);

// The name, or with a number at its end when somebody bears it already.
std::string unique_name(std::string_view name, std::span<const std::string> taken);

// Names such as players give themselves, one a seat. The same seed gives the same names everywhere.
std::vector<std::string> draw_bot_names(std::uint64_t seed, std::size_t count);

// What every seat is called: as its player chose, else as drawn. Who chooses a name that is taken gets a number to it.
std::vector<std::string> seat_names(std::vector<std::string> drawn,
                                    std::span<const std::pair<SeatNumber, std::string>> chosen);

}  // namespace qv_match
