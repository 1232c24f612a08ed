#pragma once

#include <variant>

#include "engine/window/input.hpp"
#include "qv_game/input/touch.hpp"
#include "qv_game/touch/pages.hpp"

namespace qv_game {

// What the player has in front of him.
struct Computer {};
struct Phone {
    PhonePages pages;
    Arrangement arrangement = built_in_arrangement;
    Fingers fingers;
    bool asked_for = false;  // on the command line: then it stays one
    float untouched = 0;     // seconds
};
using Device = std::variant<Computer, Phone>;

inline bool is_asked_phone(const Device& device) {
    const Phone* phone = std::get_if<Phone>(&device);
    return phone != nullptr && phone->asked_for;
}
inline Hands hands_of(const Device& device, const Controls& controls) {
    return std::holds_alternative<Phone>(device) ? Hands::fingers : controls.pad ? Hands::pad : Hands::keys;
}
// A computer that shows a phone has one finger: its mouse.
void make_finger(engine::window::Input& heard);

// Whoever touches the screen plays with fingers until he takes mouse or keys again. `finger` is how many pixels a unit
// of a phone's screen would have here.
void follow_hands(Device& device, Menu& menu, const engine::window::Input& heard, float finger, float seconds);

}  // namespace qv_game
