#pragma once

#include <array>
#include <string>

#include "qv_show/phone/kit.hpp"

namespace qv_show::phone {

using engine::ui::Rect;

// For arranging the buttons of a touch screen: frames around all that can be moved, and a small menu in the middle.
struct ArrangeView {
    struct Frame {
        Rect place;
        std::string label;
        bool round = false, picked = false;
    };
    struct Item {
        std::string text;
        bool chosen = false, enabled = true;
    };
    Rect safe;
    std::array<Frame, 15> frames;
    std::array<Item, 8> items;  // four arrangements; smaller, larger, reset, done
    std::string hint;
};
void draw(const Kit& kit, const ArrangeView& view);

}  // namespace qv_show::phone
