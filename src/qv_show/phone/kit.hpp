#pragma once

#include <vector>

#include "qv_show/screen_parts.hpp"

// The parts of a phone's pages: the same as on all screens, but everything that can be tapped is as large as a finger.
namespace qv_show::phone {

using namespace parts;

inline constexpr float row = 48, gap = 8;

// A list that is scrolled with a finger.
struct Scroll {
    Id list = 0;
    float offset = 0, speed = 0;  // units, and units a second
    float shown = 0, most = 0;    // how much of it is visible, and how far it can be scrolled
};

enum class Style : std::uint8_t { primary, normal, chosen, open, disabled };
constexpr Style style(bool chosen) { return chosen ? Style::chosen : Style::open; }

// What pages are drawn with, in one frame.
struct Kit {
    Tree& tree;
    std::vector<Scroll>& lists;
    Id pressed = 0;    // what is under a finger
    Id focused = 0;    // what Enter would choose, while keys are used
    float margin = 0;  // at the short sides, where a camera or a round corner may be

    // The size of a page, without the margins.
    Vec2 size() const { return {tree.size().x - 2 * margin, tree.size().y}; }
};

// The look of what can be tapped.
Box styled(const Kit& kit, Box box, Style style, Id id);
void button(const Kit& kit, std::string_view words, Style style, Id id, Box box = {}, float size = 16);
void field(const Kit& kit, const Entry& entry, Id id, Box box = {}, float size = 15);
// Side by side, in lines of at most `width`.
struct Chip {
    std::string_view words;
    Style style{};
    Id id = 0;
};
void chips(const Kit& kit, std::span<const Chip> chips, float width);
void check(const Kit& kit, bool on, std::string_view words, Id id);
Box panel(Box box);

// Fills the screen except for its margins.
template <class Inside>
void page(const Kit& kit, const Inside& inside) {
    kit.tree.box({.flow = Flow::column,
                  .padding = sides(kit.margin + 4, 4),
                  .gap = gap,
                  .pin = Pin{units(0), units(0), units(0), units(0)}},
                 inside);
}
// What the header leaves of a page. It may shrink, so that lists in it scroll and the page never overflows.
inline constexpr Box rest{.min_height = units(0), .basis = units(0), .gap = gap, .grow = 1};
// With a back button.
void header(const Kit& kit, std::string_view back, std::string_view title, std::string_view subtitle, Id id);

// A list that fills its box. By its id, it is known which list a finger moves.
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
