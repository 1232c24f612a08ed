#include "qv_game/input/controls.hpp"

namespace qv_game {

namespace {

using engine::window::Button;
using engine::window::Key;
using enum Control;

constexpr float degrees_a_count = 0.06f;  // of the mouse

struct KeyRow {
    Key from;
    Control control;
};
// What one does while playing stands under the left hand; the arrows are for pages and for watching.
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
};

struct ButtonRow {
    Button from;
    Control control;
};
constexpr ButtonRow buttons[] = {
    {Button::left, fire},
    {Button::right, scope},
    {Button::middle, strike},
    {Button::left, next_fighter},
    {Button::right, previous_fighter},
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

}  // namespace

void read_controls(const engine::window::Input& heard, Controls& controls) {
    controls.all = {};
    carry(keys, heard.keys, controls);
    carry(buttons, heard.buttons, controls);
    if (heard.wheel > 0) controls.all.pressed[Controls::index(previous_weapon)] = true;
    if (heard.wheel < 0) controls.all.pressed[Controls::index(next_weapon)] = true;
    controls.walk = {};
    controls.turn = {heard.motion.x * degrees_a_count, -heard.motion.y * degrees_a_count};
    controls.pointer = heard.pointer;
    controls.pointer_moved = heard.pointer_moved;
    controls.wheel = heard.wheel;
    controls.text = heard.text;
    controls.touches = heard.touches;
}

}  // namespace qv_game
