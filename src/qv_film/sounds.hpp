#pragma once

#include <span>
#include <string_view>

namespace qv_film {

// The sounds that a film may ask for: all of the game, in the order of their numbers.
std::span<const std::string_view> sound_names();

}  // namespace qv_film
