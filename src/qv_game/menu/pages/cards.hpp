#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/cards.hpp"

namespace qv_game {

// The choice of an ability. A match opens this page at its beginning.
struct Cards {
    int focus = 0;
    std::optional<float> time_left = 1.0f;  // as a share; none if there is no limit
    bool cube_is_fixed = false;             // nobody can turn it in this match
};
std::optional<Reply> take(Cards& page, Choices& choices, const Action& action);
qv_show::CardsView view(const Cards& page, const Choices& choices);

}  // namespace qv_game
