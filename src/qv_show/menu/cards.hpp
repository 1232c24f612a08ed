#pragma once

#include <optional>
#include <string>
#include <vector>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

// The abilities to choose from before the fight.
struct CardsView {
    struct Card {
        std::string title, point, text;  // what it is, what it is for, and all about it
        Handle<Image> picture;
        bool useless = false;  // in this match
    };
    std::string title, hint;
    std::vector<Card> cards;
    bool numbered = true;  // by the keys that choose them
    std::size_t focus = 0;
    std::optional<float> time_left;  // to choose, as a share
};
void draw(engine::ui::Tree& tree, const CardsView& view);

}  // namespace qv_show
