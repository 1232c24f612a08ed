#include "brenic/input_now.hpp"

#include "engine/window/window.hpp"

namespace brenic {

namespace {

using engine::window::Key;

// A key's place is its number.
constexpr Key numbered_keys[] = {Key::a,
                                 Key::b,
                                 Key::c,
                                 Key::d,
                                 Key::e,
                                 Key::f,
                                 Key::g,
                                 Key::h,
                                 Key::i,
                                 Key::j,
                                 Key::k,
                                 Key::l,
                                 Key::m,
                                 Key::n,
                                 Key::o,
                                 Key::p,
                                 Key::q,
                                 Key::r,
                                 Key::s,
                                 Key::t,
                                 Key::u,
                                 Key::v,
                                 Key::w,
                                 Key::x,
                                 Key::y,
                                 Key::z,
                                 Key::digit_0,
                                 Key::digit_1,
                                 Key::digit_2,
                                 Key::digit_3,
                                 Key::digit_4,
                                 Key::digit_5,
                                 Key::digit_6,
                                 Key::digit_7,
                                 Key::digit_8,
                                 Key::digit_9,
                                 Key::numpad_0,
                                 Key::numpad_1,
                                 Key::numpad_2,
                                 Key::numpad_3,
                                 Key::numpad_4,
                                 Key::numpad_5,
                                 Key::numpad_6,
                                 Key::numpad_7,
                                 Key::numpad_8,
                                 Key::numpad_9,
                                 Key::arrow_up,
                                 Key::arrow_down,
                                 Key::arrow_left,
                                 Key::arrow_right,
                                 Key::space,
                                 Key::tab,
                                 Key::escape,
                                 Key::enter,
                                 Key::numpad_enter,
                                 Key::backspace,
                                 Key::del,
                                 Key::shift_left,
                                 Key::shift_right,
                                 Key::control_left,
                                 Key::control_right,
                                 Key::alt_left,
                                 Key::alt_right,
                                 Key::minus,
                                 Key::equal,
                                 Key::backquote,
                                 Key::page_up,
                                 Key::page_down,
                                 Key::home,
                                 Key::end,
                                 Key::f1,
                                 Key::f2,
                                 Key::f3,
                                 Key::f4,
                                 Key::f5,
                                 Key::f6,
                                 Key::f7,
                                 Key::f8,
                                 Key::f9,
                                 Key::f10,
                                 Key::f11,
                                 Key::f12,
                                 Key::period,
                                 Key::comma,
                                 Key::semicolon,
                                 Key::numpad_subtract,
                                 Key::numpad_decimal};

template <std::size_t count>
std::uint8_t first_three(const std::bitset<count>& buttons) {
    return static_cast<std::uint8_t>(buttons.to_ulong() & 7);
}

}  // namespace

std::optional<std::uint8_t> key_number(Key key) {
    for (std::uint8_t number = 0; number < std::size(numbered_keys); ++number)
        if (numbered_keys[number] == key) return number;
    return {};
}

void refresh_input(engine::ecs::World& world) {
    auto* now = world.edit<InputNow>();
    const auto* heard = world.get<engine::window::Input>();
    if (now == nullptr || heard == nullptr) return;

    now->keys = {};
    for (std::size_t number = 0; number < std::size(numbered_keys); ++number) {
        auto key = static_cast<std::size_t>(numbered_keys[number]);
        now->keys.held[number] = heard->keys.held[key];
        now->keys.pressed[number] = heard->keys.pressed[key];
        now->keys.released[number] = heard->keys.released[key];
    }
    now->mouse = {heard->motion, heard->wheel, first_three(heard->buttons.held), first_three(heard->buttons.pressed),
                  first_three(heard->buttons.released)};
    now->moved = heard->pointer_moved;
    now->pointer.reset();
    const auto* window = world.get<engine::window::Window>();
    if (window == nullptr) return;
    engine::Vec2 size{static_cast<float>(window->width), static_cast<float>(window->height)};
    now->scale = window->scale;
    now->window = size * (1 / now->scale);
    auto inside = [&](engine::Vec2 p) { return p.x >= 0 && p.y >= 0 && p.x < size.x && p.y < size.y; };
    if (heard->pointer && inside(*heard->pointer)) now->pointer = *heard->pointer * (1 / now->scale);
}

}  // namespace brenic
