#pragma once

#include <bitset>
#include <optional>
#include <vector>

#include "qv_game/input/controls.hpp"
#include "qv_game/input/touch_layout.hpp"

namespace qv_game {

using TouchButtons = std::bitset<touch_button_count>;

// The fingers on the screen during a match. Each keeps the button that it began on until it is lifted. Fingers without
// a button turn the view, as do those on buttons for aiming.
struct Fingers {
    struct Finger {
        std::uint64_t number = 0;
        std::optional<TouchButton> button;
        std::size_t cell = 0;      // of the weapons' bar
        bool on_key = false;       // a button that stands for a key
        bool was_latched = false;  // its button, when the finger came down
        Vec2 began, at;
        float held = 0;  // seconds
    };
    std::vector<Finger> down;
    TouchButtons latched;   // stay pressed after a short tap, until the next one: one thumb can't hold them and aim
    bool overview = false;  // the map was tapped twice
    std::optional<float> last_tap_on_map{};  // seconds ago
    bool was_spectating = false;             // in the last frame

    TouchButtons pressed() const;
};

// What is under the fingers.
struct TouchScreen {
    TouchArea area;
    const Arrangement& arrangement;
    TouchButtons live = TouchButtons{}.set();  // the others can't be touched
    bool holds_weapon = false;                 // not a grenade: a finger that was still aiming one must not shoot
    bool spectating = false;                   // a tap on the left or right half shows another fighter
    const engine::ui::Tree* drawn = nullptr;   // may hold buttons that press a key
};

// Turns touches into controls. What no button takes stays in `controls.touches`, and turns the view as well.
void read_touches(Fingers& fingers, const TouchScreen& screen, float seconds, Controls& controls);

// The tilt of the joystick, from the middle of its ring, whose radius is 1; down is positive.
Vec2 stick_of(const Fingers& fingers, const TouchScreen& screen);

}  // namespace qv_game
