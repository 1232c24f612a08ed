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
    Id on = 0;           // 0: nothing that answers
    float share = 0;     // where along it
    bool ended = false;  // else the finger lies on it still
    float held = 0;      // seconds
};

// One finger on a page: it taps, moves a list or pulls a slider. All others wait until it is gone.
struct Taps {
    std::optional<std::uint64_t> finger;
    Vec2 began, at;
    Id on = 0;           // where it began, as long as it may become a tap
    Id list = 0;         // that it moves
    bool pulls = false;  // a slider
    float held = 0;
    std::vector<Scroll> lists;

    Id pressed(const engine::ui::Tree& tree) const;
    void let_go() {
        finger.reset();
        on = 0;
    }
};

// After the page was drawn; `slides` tells sliders, which answer all the time.
std::vector<Tap> follow(Taps& taps, std::span<const Touch> touches, const engine::ui::Tree& tree, float seconds,
                        bool (*slides)(Id));

// How long the lists are is known once they are laid out.
void measure(std::vector<Scroll>& lists, const engine::ui::Tree& tree);

}  // namespace qv_game
