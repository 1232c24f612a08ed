#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/ui/tree.hpp"
#include "engine/window/input.hpp"
#include "qv_show/phone/kit.hpp"

namespace qv_game {

using engine::Vec2;
using engine::ui::Id;
using engine::window::Touch;
using qv_show::phone::Scroll;

struct Tap {
    Id on = 0;           // 0: nothing that reacts
    float share = 0;     // where along it
    bool ended = false;  // else the finger is still on it
    float held = 0;      // seconds
};

// One finger on a page: it taps, scrolls a list or drags a slider. Others are ignored until it is lifted.
struct Taps {
    std::optional<std::uint64_t> finger;
    Vec2 began, at;
    Id on = 0;    // where it began, as long as it may become a tap
    Id list = 0;  // that it moves
    bool drags_slider = false;
    float held = 0;
    std::vector<Scroll> lists;

    Id pressed(const engine::ui::Tree& tree) const;
    void let_go() {
        finger.reset();
        on = 0;
    }
};

// Call it after the page was drawn. `is_slider` recognises sliders, which react all the time.
std::vector<Tap> follow(Taps& taps, std::span<const Touch> touches, const engine::ui::Tree& tree, float seconds,
                        bool (*is_slider)(Id));

// Updates the lengths of the lists, which are known once they are laid out.
void measure(std::vector<Scroll>& lists, const engine::ui::Tree& tree);

}  // namespace qv_game
