#include "qv_game/input/touch.hpp"

#include <algorithm>

namespace qv_game {

namespace {

using engine::window::Touch;
using enum Touch::Stage;

constexpr float degrees_a_unit = 0.3f;
constexpr float double_tap = 0.35f;  // seconds

constexpr Control controls_of[touch_button_count] = {
    Control::forward, Control::fire,     Control::fire,     Control::jump,    Control::crouch,
    Control::reload,  Control::strike,   Control::scope,    Control::ability, Control::ultimate,
    Control::grenade, Control::weapon_1, Control::overview, Control::view,    Control::wave,
};

// Buttons that are drawn later lie on top.
std::optional<TouchButton> button_under(const TouchArea& area, const Arrangement& arrangement, Vec2 point) {
    for (std::size_t i = touch_button_count; i-- > 0;)
        if (place_of(area, arrangement, static_cast<TouchButton>(i)).holds(point)) return static_cast<TouchButton>(i);
    return {};
}

Control control_of(const Fingers::Finger& finger) {
    const auto first = Controls::index(controls_of[static_cast<std::size_t>(*finger.button)]);
    return static_cast<Control>(first + finger.cell);
}

void press(Controls& controls, const Fingers::Finger& finger) {
    if (finger.button && *finger.button != TouchButton::joystick && *finger.button != TouchButton::map)
        controls.all.pressed[Controls::index(control_of(finger))] = true;
}

void tap_map(Fingers& fingers) {
    if (fingers.last_tap_on_map && *fingers.last_tap_on_map < double_tap) {
        fingers.overview = !fingers.overview;
        fingers.last_tap_on_map.reset();
        return;
    }
    fingers.last_tap_on_map = 0;
}

}  // namespace

void read_touches(Fingers& fingers, const TouchArea& area, const Arrangement& arrangement, float scale, float seconds,
                  Controls& controls) {
    if (fingers.last_tap_on_map) *fingers.last_tap_on_map += seconds;
    std::vector<Touch> free;
    for (const Touch& touch : controls.touches) {
        const Vec2 at = touch.position * (1 / scale);
        auto finger = std::ranges::find(fingers.down, touch.finger, &Fingers::Finger::number);
        if (finger == fingers.down.end()) {
            if (touch.stage != began) continue;
            Fingers::Finger next{.number = touch.finger, .button = button_under(area, arrangement, at), .at = at};
            if (next.button == TouchButton::weapons) {
                const Rect bar = place_of(area, arrangement, TouchButton::weapons);
                next.cell = std::min<std::size_t>(static_cast<std::size_t>(6 * (at.x - bar.left) / bar.width), 5);
            }
            if (next.button == TouchButton::map) tap_map(fingers);
            press(controls, next);
            fingers.down.push_back(next);
            finger = fingers.down.end() - 1;
        }
        if (!finger->button) {
            const Vec2 way = at - finger->at;
            controls.turn = controls.turn + Vec2{way.x, -way.y} * degrees_a_unit;
            free.push_back(touch);
        }
        finger->at = at;
        if (touch.stage == ended || touch.stage == cancelled) fingers.down.erase(finger);
    }
    controls.touches = std::move(free);

    for (const Fingers::Finger& finger : fingers.down) {
        if (!finger.button) continue;
        if (*finger.button == TouchButton::joystick) {
            const Rect ring = place_of(area, arrangement, TouchButton::joystick);
            const float radius = std::min(ring.width, ring.height) / 2;
            const Vec2 off = finger.at - Vec2{ring.left + ring.width / 2, ring.top + ring.height / 2};
            controls.walk = Vec2{off.x, -off.y} * (1 / std::max(radius, length(off)));
        } else if (*finger.button != TouchButton::map) {
            controls.all.held[Controls::index(control_of(finger))] = true;
        }
    }
    if (fingers.overview) controls.all.held[Controls::index(Control::overview)] = true;
}

}  // namespace qv_game
