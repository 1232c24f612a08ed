#pragma once

#include <variant>

#include "engine/window/input.hpp"
#include "qv_game/input/touch.hpp"
#include "qv_game/keys.hpp"
#include "qv_game/touch/pages.hpp"

namespace qv_game {

// What the player plays on.
struct Computer {
    bool pad = false;      // was used last, not keys and mouse
    std::size_t pads = 0;  // that are plugged in
};
struct Phone {
    PhonePages pages;
    Fingers fingers;
    bool emulated = false;  // by a computer, as the command line asks: then it stays one
    float untouched = 0;    // seconds
};
using Device = std::variant<Computer, Phone>;

inline bool is_emulated_phone(const Device& device) {
    const Phone* phone = std::get_if<Phone>(&device);
    return phone != nullptr && phone->emulated;
}
inline Hands hands_of(const Device& device) {
    const Computer* computer = std::get_if<Computer>(&device);
    return computer == nullptr ? Hands::fingers : computer->pad ? Hands::pad : Hands::keys;
}
// Turns the mouse into a finger, for a computer that shows the phone's interface.
void mouse_to_touch(engine::window::Input& heard);

// Forgets all fingers: a window without the focus isn't told when they are lifted.
void let_go(Phone& phone, Menu& menu);

// Switches to the device that the player uses: to a phone at a touch, and back when he uses a pad, the mouse or keys.
// `finger` is how many pixels a unit of a phone's screen would have here.
void switch_device(Device& device, Menu& menu, const engine::window::Input& heard, float finger, float seconds);

}  // namespace qv_game
