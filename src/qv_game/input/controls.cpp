#include "qv_game/input/controls.hpp"

#include <algorithm>
#include <cmath>

namespace qv_game {

namespace {

using engine::window::Button;
using engine::window::Key;
using engine::window::PadButton;
using enum Control;

constexpr float degrees_a_count = 0.06f;  // of the mouse
constexpr float degrees_a_second = 200;   // of a stick at its edge
constexpr float pointing = 0.5f;          // how far a stick has to tilt to choose on a page

struct KeyRow {
    Key from;
    Control control;
};
// The keys of the fight are under the left hand; the arrows are for pages and for watching.
constexpr KeyRow keys[] = {
    {Key::w, forward},
    {Key::s, back},
    {Key::a, left},
    {Key::d, right},
    {Key::shift_left, run},
    {Key::shift_right, run},
    {Key::space, jump},
    {Key::control_left, crouch},
    {Key::control_right, crouch},
    {Key::digit_1, weapon_1},
    {Key::digit_2, weapon_2},
    {Key::digit_3, weapon_3},
    {Key::digit_4, weapon_4},
    {Key::digit_5, weapon_5},
    {Key::digit_6, weapon_6},
    {Key::r, reload},
    {Key::e, ability},
    {Key::q, ultimate},
    {Key::g, grenade},
    {Key::t, wave},
    {Key::v, view},
    {Key::tab, overview},
    {Key::arrow_right, next_fighter},
    {Key::arrow_left, previous_fighter},
    {Key::f, fast},
    {Key::f2, frame_rate},
    {Key::f3, bot_labels},
    {Key::f4, camera_readout},
    {Key::arrow_up, page_up},
    {Key::arrow_down, page_down},
    {Key::arrow_left, page_left},
    {Key::arrow_right, page_right},
    {Key::enter, enter},
    {Key::numpad_enter, enter},
    {Key::escape, leave},
    {Key::backspace, erase},
    {Key::del, clear},
    {Key::s, seed},
    {Key::n, skip},
};

struct ButtonRow {
    Button from;
    Control control;
};
constexpr ButtonRow buttons[] = {
    {Button::left, click},    {Button::left, fire},         {Button::right, scope},
    {Button::middle, strike}, {Button::left, next_fighter}, {Button::right, previous_fighter},
};

struct PadRow {
    PadButton from;
    Control control;
};
constexpr PadRow pad_buttons[] = {
    {PadButton::a, jump},
    {PadButton::b, crouch},
    {PadButton::x, reload},
    {PadButton::y, ability},
    {PadButton::left_shoulder, grenade},
    {PadButton::right_shoulder, strike},
    {PadButton::right_trigger, fire},
    {PadButton::left_trigger, scope},
    {PadButton::left, previous_weapon},
    {PadButton::right, next_weapon},
    {PadButton::up, ultimate},
    {PadButton::down, wave},
    {PadButton::right_stick, view},
    {PadButton::back, overview},
    // ---- while watching, and on pages
    {PadButton::left, previous_fighter},
    {PadButton::right, next_fighter},
    {PadButton::x, fast},
    {PadButton::up, page_up},
    {PadButton::down, page_down},
    {PadButton::left, page_left},
    {PadButton::right, page_right},
    {PadButton::a, enter},
    {PadButton::b, page_back},
    {PadButton::start, leave},
};

template <std::size_t count>
void carry(const auto& rows, const engine::window::Switches<count>& from, Controls& to) {
    for (const auto& row : rows) {
        const auto device = static_cast<std::size_t>(row.from);
        const std::size_t control = Controls::index(row.control);
        if (from.held[device]) to.all.held[control] = true;
        if (from.pressed[device]) to.all.pressed[control] = true;
        if (from.released[device]) to.all.released[control] = true;
    }
}

std::optional<Control> tilt_of(Vec2 stick) {
    if (length(stick) < pointing) return {};
    if (std::abs(stick.x) > std::abs(stick.y)) return stick.x > 0 ? page_right : page_left;
    return stick.y > 0 ? page_up : page_down;
}

void add_pad(const engine::window::Pad& pad, float seconds, Controls& controls) {
    carry(pad_buttons, pad.buttons, controls);
    // Two buttons at once, because a single one is easily pressed by accident, or out of habit from other games.
    if (pad.held(PadButton::back) && (pad.held(PadButton::a) || pad.pressed(PadButton::a))) {
        for (const Control alone : {jump, enter}) controls.forget(alone);
        controls.all.pressed[Controls::index(skip)] = pad.pressed(PadButton::a);
    }
    if (length(pad.left) > length(controls.walk)) controls.walk = {pad.left.x, -pad.left.y};
    // The square of the tilt: fine near the middle, quick at the edge.
    controls.turn = controls.turn + Vec2{pad.right.x, -pad.right.y} * (length(pad.right) * degrees_a_second * seconds);
}

}  // namespace

Controls after_page(const Controls& controls) {
    Controls next{.pointer = controls.pointer, .tilt = controls.tilt, .spent = controls.spent};
    // The same buttons click, choose and go back on pages.
    for (const Control control : {fire, jump, crouch})
        if (controls.held(control)) next.spent[Controls::index(control)] = true;
    return next;
}

void read_controls(const engine::window::Input& heard, float seconds, Controls& controls) {
    controls.all = {};
    carry(keys, heard.keys, controls);
    carry(buttons, heard.buttons, controls);
    if (heard.wheel > 0) controls.all.pressed[Controls::index(previous_weapon)] = true;
    if (heard.wheel < 0) controls.all.pressed[Controls::index(next_weapon)] = true;
    controls.walk = {};
    controls.turn = {heard.motion.x * degrees_a_count, -heard.motion.y * degrees_a_count};
    for (const engine::window::Pad& pad : heard.pads) add_pad(pad, seconds, controls);
    const std::optional<Control> tilt = tilt_of(controls.walk);
    controls.tilts = tilt && tilt != controls.tilt;
    controls.tilt = tilt;
    controls.spent &= controls.all.held;
    controls.all.held &= ~controls.spent;
    controls.pointer = heard.pointer;
    controls.pointer_moved = heard.pointer_moved;
    controls.wheel = heard.wheel;
    controls.text = heard.text;
    controls.touches = heard.touches;
}

}  // namespace qv_game
