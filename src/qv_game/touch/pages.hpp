#pragma once

#include <optional>
#include <vector>

#include "qv_game/menu/menu.hpp"
#include "qv_game/touch/taps.hpp"

namespace qv_game {

// The menu of a phone: the same pages, larger, and a keyboard for what is typed.
struct PhonePages {
    float scale = 1;   // pixels for each unit of the phone's screen
    float margin = 0;  // of its short sides, in the same units
    Taps taps;
    float open = 0;  // seconds since the page in front was shown
    bool is_typing = false, capital = false;
    bool keys = false;              // were used last, so the focus is shown
    int shown = -1;                 // which page the lists belong to
    std::optional<float> scrolled;  // for pictures: how far lists are scrolled
};

// Where the buttons of a match may lie.
TouchArea touch_area(const PhonePages& phone, Vec2 pixels);

// Switches the open pages between the forms for a phone and for a computer.
void use_phone_pages(Menu& menu, bool fingers);

Reply take(PhonePages& phone, Menu& menu, Controls& controls, float seconds);
void draw(PhonePages& phone, Menu& menu, Vec2 pixels);

// Opens the keyboard for the first thing that can be typed on the page in front.
void open_keyboard(PhonePages& phone, Menu& menu);

}  // namespace qv_game
