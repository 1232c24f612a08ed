#pragma once

#include <variant>

#include "qv_game/input/touch.hpp"
#include "qv_game/touch/pages.hpp"

namespace qv_game {

// What the player has in front of him.
struct Computer {};
struct Phone {
    PhonePages pages;
    Arrangement arrangement = built_in_arrangement;
    Fingers fingers;
};
using Device = std::variant<Computer, Phone>;

}  // namespace qv_game
