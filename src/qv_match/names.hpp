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

// Reduces a text to what a player's name may contain: letters, digits, "-", ".", "_" and single spaces between them.
std::string clean_name(std::string_view text);

// The name, with a number at its end if it is already taken.
std::string unique_name(std::string_view name, std::span<const std::string> taken);

// Names like those that players give themselves, one per seat. The same seed gives the same names everywhere.
std::vector<std::string> draw_bot_names(std::uint64_t seed, std::size_t count);

// What every seat is called: as its player chose, else as drawn. A name that is taken gets a number.
std::vector<std::string> seat_names(std::vector<std::string> drawn,
                                    std::span<const std::pair<SeatNumber, std::string>> chosen);

}  // namespace qv_match
