#pragma once

#include <bitset>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/math.hpp"
#include "qv_base/count.hpp"

namespace engine::window {

// Keys by their position on the keyboard, whatever is printed on them. The values are USB HID usage IDs.
// clang-format off
enum class Key : std::uint16_t {
    a = 4, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z,
    digit_1 = 30, digit_2, digit_3, digit_4, digit_5, digit_6, digit_7, digit_8, digit_9, digit_0,
    enter = 40, escape, backspace, tab, space, minus, equal, bracket_left, bracket_right, backslash,
    semicolon = 51, quote, backquote, comma, period, slash, caps_lock,
    f1 = 58, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12,
    insert = 73, home, page_up, del, end, page_down, arrow_right, arrow_left, arrow_down, arrow_up,
    numpad_divide = 84, numpad_multiply, numpad_subtract, numpad_add, numpad_enter,
    numpad_1 = 89, numpad_2, numpad_3, numpad_4, numpad_5, numpad_6, numpad_7, numpad_8, numpad_9, numpad_0,
    numpad_decimal = 99,
    control_left = 224, shift_left, alt_left, super_left, control_right, shift_right, alt_right, super_right,
};
// clang-format on
inline constexpr std::size_t key_count = 256;

enum class Button : std::uint8_t { left, right, middle, back, forward };
inline constexpr std::size_t button_count = qv_base::count_of<Button>();

// What went down and up during the frame, and what is held at its end. A quick tap is in all but `held`.
template <std::size_t count>
struct Switches {
    std::bitset<count> held, pressed, released;

    void set(std::size_t number, bool down) {
        if (number >= count || held[number] == down) return;
        held[number] = down;
        (down ? pressed : released)[number] = true;
    }
    void next_frame() {
        pressed.reset();
        released.reset();
    }
    void release_all() {
        released |= held;
        held.reset();
    }
};

struct Touch {
    enum class Stage : std::uint8_t { began, moved, ended, cancelled };

    std::uint64_t finger = 0;
    Stage stage = Stage::began;
    Vec2 position;  // physical pixels
};

// Named by position, as on the most common pads.
// clang-format off
enum class PadButton : std::uint8_t {
    a, b, x, y, back, guide, start, left_stick, right_stick, left_shoulder, right_shoulder, up, down, left, right,
    left_trigger, right_trigger,
};
// clang-format on
inline constexpr std::size_t pad_button_count = qv_base::count_of<PadButton>();

struct Pad {
    std::uint32_t number = 0;  // unique while it is plugged in
    std::string name{};
    Switches<pad_button_count> buttons{};
    Vec2 left{}, right{};  // sticks: right and down are positive, the edge is 1 away; at rest both are 0

    bool held(PadButton button) const { return buttons.held[static_cast<std::size_t>(button)]; }
    bool pressed(PadButton button) const { return buttons.pressed[static_cast<std::size_t>(button)]; }
};

// What the player's devices did since the last frame. A resource; other code may write into it, as a touch screen's
// buttons do.
struct Input {
    Switches<key_count> keys;
    Switches<button_count> buttons;
    Vec2 motion;
    float wheel = 0;              // up is positive
    std::optional<Vec2> pointer;  // physical pixels from the window's top left corner; none outside
    bool pointer_moved = false;
    std::string text;  // typed text in UTF-8; '\b' deletes the last letter
    std::vector<Touch> touches;
    std::vector<Pad> pads;  // in the order in which they were plugged in; they can come and go at any time

    void next_frame();
};

}  // namespace engine::window
