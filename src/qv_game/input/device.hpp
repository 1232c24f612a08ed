#pragma once

#include <variant>

#include "engine/window/input.hpp"
#include "qv_game/input/touch.hpp"
#include "qv_game/keys.hpp"
#include "qv_game/touch/pages.hpp"

namespace qv_game {

// What the player has in front of him.
struct Computer {
    bool pad = false;      // was used last, not keys and mouse
    std::size_t pads = 0;  // that are plugged in
};
struct Phone {
    PhonePages pages;
    Fingers fingers;
    bool asked_for = false;  // on the command line: then it stays one
    float untouched = 0;     // seconds
};
using Device = std::variant<Computer, Phone>;

inline bool is_asked_phone(const Device& device) {
    const Phone* phone = std::get_if<Phone>(&device);
    return phone != nullptr && phone->asked_for;
}
inline Hands hands_of(const Device& device) {
    const Computer* computer = std::get_if<Computer>(&device);
    return computer == nullptr ? Hands::fingers : computer->pad ? Hands::pad : Hands::keys;
}
// A computer that shows a phone has one finger: its mouse.
void make_finger(engine::window::Input& heard);

// Nobody tells a window without the focus that fingers leave it.
void let_go(Phone& phone, Menu& menu);

// Whoever touches the screen plays with fingers until he takes a pad, the mouse or keys again. `finger` is how many
// pixels a unit of a phone's screen would have here.
void follow_hands(Device& device, Menu& menu, const engine::window::Input& heard, float finger, float seconds);

}  // namespace qv_game
