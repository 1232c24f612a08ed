#include "qv_game/input/touch.hpp"

#include <algorithm>

#include "qv_base/table.hpp"
#include "qv_show/screen_parts.hpp"

namespace qv_game {

namespace {

using engine::window::Touch;
using enum Touch::Stage;
using enum TouchButton;
using Finger = Fingers::Finger;

constexpr float degrees_a_unit = 0.3f;
constexpr float short_tap = 0.25f, double_tap = 0.35f;  // seconds
constexpr float slip = 12;                              // units that a tap may move

constexpr qv_base::Table<TouchButton, Control> controls_of{{
    Control::forward,
    Control::fire,
    Control::fire,
    Control::jump,
    Control::crouch,
    Control::reload,
    Control::strike,
    Control::scope,
    Control::ability,
    Control::ultimate,
    Control::grenade,
    Control::weapon_1,
    Control::overview,
    Control::view,
    Control::wave,
}};

constexpr std::size_t index(TouchButton button) { return static_cast<std::size_t>(button); }
constexpr bool latches(TouchButton button) { return button == crouch || button == scope; }
// These are used to aim, so the view follows the finger.
constexpr bool aims(const Finger& finger) {
    if (!finger.button) return !finger.on_key;
    return *finger.button == fire || *finger.button == left_fire || *finger.button == scope ||
           *finger.button == grenade;
}

// Buttons that are drawn later lie on top.
std::optional<TouchButton> button_under(const TouchScreen& screen, Vec2 point) {
    for (std::size_t i = touch_button_count; i-- > 0;) {
        const auto button = static_cast<TouchButton>(i);
        if (screen.live[i] && place_of(screen.area, screen.arrangement, button).holds(point)) return button;
    }
    return {};
}

std::optional<Control> key_under(const TouchScreen& screen, Vec2 pixel) {
    if (!screen.drawn) return {};
    const auto at = qv_show::element_of(screen.drawn->under(pixel));
    return at.page == qv_show::Page::control ? std::optional(static_cast<Control>(at.row)) : std::nullopt;
}

Control control_of(const Finger& finger) {
    const auto first = Controls::index(controls_of[*finger.button]);
    return static_cast<Control>(first + finger.cell);
}

void press(Controls& controls, Control control) { controls.all.pressed[Controls::index(control)] = true; }
void hold(Controls& controls, Control control) { controls.all.held[Controls::index(control)] = true; }

void tap_map(Fingers& fingers) {
    if (fingers.last_tap_on_map && *fingers.last_tap_on_map < double_tap) {
        fingers.overview = !fingers.overview;
        fingers.last_tap_on_map.reset();
        return;
    }
    fingers.last_tap_on_map = 0;
}

void begin(Fingers& fingers, const TouchScreen& screen, const Touch& touch, Vec2 at, Controls& controls) {
    Finger next{.number = touch.finger, .began = at, .at = at};
    if (const auto key = key_under(screen, touch.position)) {
        next.on_key = true;
        press(controls, *key);
        fingers.down.push_back(next);
        return;
    }
    next.button = button_under(screen, at);
    if (next.button == weapons) {
        const Rect bar = place_of(screen.area, screen.arrangement, weapons);
        next.cell = std::min<std::size_t>(static_cast<std::size_t>(6 * (at.x - bar.left) / bar.width), 5);
    }
    if (next.button == map) tap_map(fingers);
    if (next.button == jump) fingers.latched.reset(index(crouch));
    if (next.button) next.was_latched = fingers.latched[index(*next.button)];
    if (next.button && *next.button != joystick && *next.button != map) press(controls, control_of(next));
    fingers.down.push_back(next);
}

void end(Fingers& fingers, const TouchScreen& screen, const Finger& finger, Controls& controls) {
    const bool tapped = finger.held < short_tap && length(finger.at - finger.began) < slip;
    if (finger.button && latches(*finger.button))
        fingers.latched[index(*finger.button)] = tapped && !finger.was_latched;
    if (!finger.button && !finger.on_key && tapped && screen.spectating)
        press(controls, finger.at.x < screen.area.screen.x / 2 ? Control::previous_fighter : Control::next_fighter);
}

}  // namespace

TouchButtons Fingers::pressed() const {
    TouchButtons all = latched;
    for (const Finger& finger : down)
        if (finger.button) all.set(index(*finger.button));
    return all;
}

Vec2 stick_of(const Fingers& fingers, const TouchScreen& screen) {
    const auto finger = std::ranges::find(fingers.down, std::optional(joystick), &Finger::button);
    if (finger == fingers.down.end()) return {};
    const Rect ring = place_of(screen.area, screen.arrangement, joystick);
    const float radius = std::min(ring.width, ring.height) / 2;
    const Vec2 off = finger->at - Vec2{ring.left + ring.width / 2, ring.top + ring.height / 2};
    return off * (1 / std::max(radius, length(off)));
}

void read_touches(Fingers& fingers, const TouchScreen& screen, float seconds, Controls& controls) {
    if (fingers.last_tap_on_map) *fingers.last_tap_on_map += seconds;
    fingers.latched &= screen.live;
    // A player who dies or wins while he looks at the overview has to see that, and the next match begins without it.
    const bool was_spectating = std::exchange(fingers.was_spectating, screen.spectating);
    if (was_spectating != screen.spectating || !screen.live[index(map)]) fingers.overview = false;
    for (Finger& finger : fingers.down) finger.held += seconds;
    std::vector<Touch> free;
    for (const Touch& touch : controls.touches) {
        const Vec2 at = touch.position * (1 / screen.area.scale);
        // A finger that begins twice was lifted without an event, because the desktop took it for a gesture.
        if (touch.stage == began)
            std::erase_if(fingers.down, [&](const Finger& old) { return old.number == touch.finger; });
        auto finger = std::ranges::find(fingers.down, touch.finger, &Finger::number);
        if (finger == fingers.down.end()) {
            if (touch.stage != began) continue;
            begin(fingers, screen, touch, at, controls);
            finger = fingers.down.end() - 1;
        }
        const Vec2 way = at - finger->at;
        if (aims(*finger)) controls.turn = controls.turn + Vec2{way.x, -way.y} * degrees_a_unit;
        if (!finger->button && !finger->on_key) free.push_back(touch);
        finger->at = at;
        if (touch.stage != ended && touch.stage != cancelled) continue;
        end(fingers, screen, *finger, controls);
        fingers.down.erase(finger);
    }
    controls.touches = std::move(free);

    for (const Finger& finger : fingers.down) {
        if (!finger.button || *finger.button == joystick || *finger.button == map) continue;
        hold(controls, control_of(finger));
        // A finger that stays on the grenades aims, and throws when it leaves.
        if (*finger.button == grenade && finger.held > short_tap && !screen.holds_weapon) hold(controls, Control::fire);
    }
    for (const TouchButton button : {crouch, scope})
        if (fingers.latched[index(button)]) hold(controls, controls_of[button]);
    if (const Vec2 stick = stick_of(fingers, screen); stick != Vec2{}) controls.walk = {stick.x, -stick.y};
    if (fingers.overview) hold(controls, Control::overview);
}

}  // namespace qv_game
