#include "engine/window/input.hpp"

namespace engine::window {

void Input::next_frame() {
    keys.next_frame();
    buttons.next_frame();
    motion = {};
    wheel = 0;
    pointer_moved = false;
    text.clear();
    touches.clear();
    for (Pad& pad : pads) pad.buttons.next_frame();
}

}  // namespace engine::window
