#pragma once

#include <optional>
#include <span>

#include "engine/window/input.hpp"
#include "qv_game/input/touch_layout.hpp"
#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/phone/arrange.hpp"

namespace qv_game {

// The page on which one finger moves the touch buttons, and two resize them.
struct Arrange {
    struct Finger {
        std::uint64_t number = 0;
        Vec2 at;
    };
    std::optional<TouchButton> picked;
    std::vector<Finger> down;
    Vec2 grip;                                         // from the finger to the middle of the button
    float apart = 0;                                   // the two fingers, when the second came down
    std::uint8_t size = 0;                             // and the button then
    const Arrangement* usual = &built_in_arrangement;  // on this screen
};
std::optional<Reply> take(Arrange& page, Choices& choices, const Action& action);
// Touches count in units of the interface, like the area.
void drag(Arrange& page, Choices& choices, std::span<const engine::window::Touch> touches, const TouchArea& area);
qv_show::phone::ArrangeView view(const Arrange& page, const Choices& choices, const TouchArea& area);

const Arrangement& current_arrangement(const TouchChoice& touch, const TouchArea& area);

}  // namespace qv_game
