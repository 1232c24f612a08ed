#pragma once

#include <variant>

#include "qv_game/input/touch.hpp"

namespace qv_game {

// What the player has in front of him.
struct Computer {};
struct Phone {
    float scale = 1;  // how much larger than the pixels the interface is
    Arrangement arrangement = built_in_arrangement;
    Fingers fingers;
};
using Device = std::variant<Computer, Phone>;

}  // namespace qv_game
