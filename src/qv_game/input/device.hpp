#pragma once

#include <variant>

namespace qv_game {

// What the player has in front of him.
struct Computer {};
struct Phone {
    float scale = 1;  // how much larger than the pixels the interface is
};
using Device = std::variant<Computer, Phone>;

}  // namespace qv_game
