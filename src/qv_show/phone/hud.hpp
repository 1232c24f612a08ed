#pragma once

#include <array>
#include <bitset>
#include <optional>
#include <string>
#include <vector>

#include "qv_show/hud/hud.hpp"
#include "qv_show/phone/touch_button.hpp"

// The head-up display of a phone. It leaves room for the buttons under one's thumbs.
namespace qv_show::phone {

using engine::ui::Rect;

struct ButtonsView {
    // All that lies on the picture now, in units.
    std::array<std::optional<Rect>, touch_button_count> places;
    std::bitset<touch_button_count> pressed;
    engine::Vec2 stick;       // from the middle of its ring, which is 1 away; down is positive
    std::size_t ability = 0;  // which picture
    Rect safe;                // that neither cameras nor round corners take
    float unit = 0.75f;       // beside one of the phone: how small they got
    std::string grenade;      // what its button does

    // Buttons that stand for a key: elements of Page::control.
    struct Key {
        std::string text;
        std::size_t control = 0;
    };
    std::optional<std::size_t> pause;  // beside the health
    std::vector<Key> keys;             // of a lesson, of a match that is over, of who looks on
};

void draw(engine::ui::Tree& tree, const HudView& view, const ButtonsView& buttons, const HudImages& images);

// The picture on a button, as large as its place; nothing for those that show what they hold.
void draw_picture(engine::ui::Tree& tree, TouchButton button, std::size_t ability, const Rect& place, float alpha);

// How large a unit of it is beside one that the buttons are placed in.
constexpr float hud_unit = 0.75f;

}  // namespace qv_show::phone
