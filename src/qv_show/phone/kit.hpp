#pragma once

#include <vector>

#include "qv_show/screen_parts.hpp"

// What a phone's pages are made of: the same as all screens, but everything that answers is as large as a finger.
namespace qv_show::phone {

using namespace parts;

inline constexpr float row = 48, gap = 8;

// A list that a finger moves.
struct Scroll {
    Id list = 0;
    float offset = 0, speed = 0;  // units, and units a second
    float shown = 0, most = 0;    // how much one sees of it, and how far it can be moved
};

enum class Style : std::uint8_t { primary, normal, chosen, open, disabled };
constexpr Style style(bool chosen) { return chosen ? Style::chosen : Style::open; }

// Of one frame.
struct Kit {
    Tree& tree;
    std::vector<Scroll>& lists;
    Id pressed = 0;    // what lies under a finger
    Id focused = 0;    // what Enter would choose, while keys are used
    float margin = 0;  // of the short sides, where a camera or a round corner may be

    // The room that a page has, from `margin` to `margin`.
    Vec2 size() const { return {tree.size().x - 2 * margin, tree.size().y}; }
};

// The look of what can be tapped.
Box dressed(const Kit& kit, Box box, Style style, Id id);
void button(const Kit& kit, std::string_view words, Style style, Id id, Box box = {}, float size = 16);
void field(const Kit& kit, const Entry& entry, Id id, Box box = {}, float size = 15);
// Beside each other, and on further lines where `width` is at an end.
struct Chip {
    std::string_view words;
    Style style{};
    Id id = 0;
};
void chips(const Kit& kit, std::span<const Chip> chips, float width);
void check(const Kit& kit, bool on, std::string_view words, Id id);
Box panel(Box box);

// What fills the screen, beside its margins.
template <class Inside>
void page(const Kit& kit, const Inside& inside) {
    kit.tree.box({.flow = Flow::column,
                  .padding = sides(kit.margin + 4, 4),
                  .gap = gap,
                  .pin = Pin{units(0), units(0), units(0), units(0)}},
                 inside);
}
// What its header leaves. Lists in it are cut, not the page.
inline constexpr Box rest{.min_height = units(0), .basis = units(0), .gap = gap, .grow = 1};
// With the way back.
void header(const Kit& kit, std::string_view back, std::string_view title, std::string_view subtitle, Id id);

// A list that takes the room of its box. One finger moves it, so each has an id.
Scroll scroll_of(const Kit& kit, Id list);
void draw_thumb(const Kit& kit, const Scroll& scroll);
template <class Inside>
void scroll(const Kit& kit, Id id, Box box, const Inside& inside) {
    const Scroll list = scroll_of(kit, id);
    box.flow = Flow::column;
    box.scrolled = list.offset;
    kit.tree.box(
        box,
        [&] {
            inside();
            draw_thumb(kit, list);
        },
        id);
}

}  // namespace qv_show::phone
