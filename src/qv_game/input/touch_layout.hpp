#pragma once

#include <array>
#include <cstdint>

#include "engine/ui/tree.hpp"
#include "qv_show/phone/touch_button.hpp"

// Where the buttons of a touch screen lie. Lengths are units of the interface.
namespace qv_game {

using engine::Vec2;
using engine::ui::Rect;

using qv_show::phone::touch_button_count;
using qv_show::phone::TouchButton;

enum class Anchor : std::uint8_t { start, middle, end };
struct Along {
    Anchor from{};
    std::int16_t distance = 0;

    friend bool operator==(Along, Along) = default;
};
struct TouchPlace {
    Along x, y;               // of the button's middle
    std::uint8_t size = 100;  // percent

    friend bool operator==(TouchPlace, TouchPlace) = default;
};
using Arrangement = std::array<TouchPlace, touch_button_count>;  // by TouchButton
extern const Arrangement built_in_arrangement;                   // for a phone in landscape

// The screen, and its safe area without the notch and rounded corners.
struct TouchArea {
    Rect safe;
    Vec2 screen;
    float scale = 1;  // pixels for each unit
};

// The default arrangement: the built-in one, or one that fits on a phone in portrait.
const Arrangement& default_arrangement(const TouchArea& area);

Rect place_of(const TouchArea& area, const Arrangement& arrangement, TouchButton button);

// The same for a button that is dragged to `middle`. No button leaves the screen or covers its middle.
Rect fitted(const TouchArea& area, TouchButton button, std::uint8_t size, Vec2 middle);
// Its place then, counted from the nearest edges or the middle, so that it fits other screens as well.
TouchPlace place_at(const TouchArea& area, TouchButton button, std::uint8_t size, Vec2 middle);

std::uint8_t clamped_size(TouchButton button, int size);  // percent

}  // namespace qv_game
