#pragma once

#include <array>
#include <bitset>
#include <optional>
#include <string>
#include <vector>

#include "qv_show/hud/hud.hpp"
#include "qv_show/phone/touch_button.hpp"

// The head-up display of a phone. It leaves room for the buttons under the player's thumbs.
namespace qv_show::phone {

using engine::ui::Rect;

struct ButtonsView {
    // Of all buttons that are shown now, in units.
    std::array<std::optional<Rect>, touch_button_count> places;
    std::bitset<touch_button_count> pressed;
    engine::Vec2 stick;       // from the middle of its ring, whose radius is 1; down is positive
    std::size_t ability = 0;  // which picture
    Rect safe;                // free of cameras and round corners
    float unit = 0.75f;       // the size of a unit, relative to one of the phone's pages
    std::string grenade;      // what its button does

    // Buttons that stand for a key: elements of Page::control.
    struct Key {
        std::string text;
        std::size_t control = 0;
    };
    std::optional<std::size_t> pause;  // beside the health
    std::vector<Key> keys;             // for a lesson, after a match, or while watching others
};

void draw(engine::ui::Tree& tree, const HudView& view, const ButtonsView& buttons, const HudImages& images);

// The picture on a button, scaled to its place. Buttons that show what they hold have none.
void draw_picture(engine::ui::Tree& tree, TouchButton button, std::size_t ability, const Rect& place, float alpha);

// The size of its units, relative to those in which the buttons are placed.
constexpr float hud_unit = 0.75f;

}  // namespace qv_show::phone
