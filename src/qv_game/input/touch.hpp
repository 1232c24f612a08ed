#pragma once

#include <optional>
#include <vector>

#include "qv_game/input/controls.hpp"
#include "qv_game/input/touch_layout.hpp"

namespace qv_game {

// The fingers on a touch screen. Each belongs to the button that it began on until it leaves; all others turn the view.
struct Fingers {
    struct Finger {
        std::uint64_t number = 0;
        std::optional<TouchButton> button;
        std::size_t cell = 0;  // of the weapons' bar
        Vec2 at;
    };
    std::vector<Finger> down;
    bool overview = false;                   // the map was tapped twice
    std::optional<float> last_tap_on_map{};  // seconds ago
};

// Touches become controls. What no button takes stays in `controls.touches`, and turns the view as well.
void read_touches(Fingers& fingers, const TouchArea& area, const Arrangement& arrangement, float scale, float seconds,
                  Controls& controls);

}  // namespace qv_game
