#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <optional>

#include "engine/app/app.hpp"
#include "engine/window/input.hpp"

namespace brenic {

// The input of this frame in the game's own numbers. A resource.
struct InputNow {
    struct Keys {
        std::bitset<256> held, pressed, released;
    };
    struct Mouse {
        engine::Vec2 motion;
        float wheel = 0;
        std::uint8_t held = 0, pressed = 0, released = 0;  // bits: left, right, middle
    };

    std::array<std::optional<engine::Vec2>, 8> points;  // not from the window; whoever fills them keeps them
    Keys keys;
    Mouse mouse;
    engine::Vec2 window;                  // its size in units of the interface
    std::optional<engine::Vec2> pointer;  // in the same units; none outside the window
    float scale = 1;                      // pixels for each unit
    bool moved = false;                   // the pointer, during this frame
};

// Letters 0 to 25, digits 26 to 35, and so on; keys that the game never uses have none.
std::optional<std::uint8_t> key_number(engine::window::Key key);

// Takes over what the window has heard. Twice in a frame gives the same.
void refresh_input(engine::ecs::World& world);

}  // namespace brenic
