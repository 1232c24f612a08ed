#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/ui/tree.hpp"
#include "qv_sim/config/kinds.hpp"

// What all screens are built from, and their colours.
namespace qv_show {

using engine::Vec2;
using engine::Vec4;
using engine::asset::Handle;
using engine::asset::Image;

Vec4 race_colour(qv_sim::config::Race race);
Vec4 biome_colour(qv_sim::config::Biome biome);  // on maps

// The page that the element of an Id belongs to. A page responds only to its own elements.
enum class Page : std::uint8_t {
    none,
    main_list,
    play_setup,
    heroes,
    chapters,
    network,
    settings,
    pause,
    exit_question,
    update,
    cards,
    turns,
    again,
    lesson,
    offer,
    keyboard,
    control,  // a button that stands for a key
    arrange,
    list,  // what a finger scrolls
    result,
    hint,   // of the keys, in a match
    stage,  // behind the pages
    panel,  // beside the middle of a match's picture
};
// Where a page leaves room for the hero, and for the whole Cube.
inline constexpr std::size_t hero_place = 0, cube_place = 1;

struct Element {
    Page page{};
    std::uint16_t row = 0, index = 0;

    friend constexpr bool operator==(const Element&, const Element&) = default;
};
constexpr engine::ui::Id id_of(Page page, std::size_t row, std::size_t index = 0) {
    return static_cast<std::uint64_t>(page) << 32 | static_cast<std::uint64_t>(row) << 16 | index;
}
constexpr Element element_of(engine::ui::Id id) {
    return {static_cast<Page>(id >> 32), static_cast<std::uint16_t>(id >> 16), static_cast<std::uint16_t>(id)};
}

namespace parts {

using engine::ui::all;
using engine::ui::Box;
using engine::ui::Flow;
using engine::ui::Id;
using engine::ui::Pin;
using engine::ui::Place;
using engine::ui::share;
using engine::ui::sides;
using engine::ui::Tree;
using engine::ui::units;
using engine::ui::Words;

inline constexpr Vec4 ink{0.95f, 0.96f, 1, 1}, dim{0.8f, 0.84f, 0.92f, 0.62f}, faint{0.8f, 0.84f, 0.92f, 0.32f};
inline constexpr Vec4 blue{0.45f, 0.76f, 1, 1}, orange{0.93f, 0.52f, 0.16f, 0.86f}, gold{1, 0.85f, 0.3f, 1};
inline constexpr Vec4 red{1, 0.48f, 0.38f, 1}, violet{0.8f, 0.45f, 1, 1};
inline constexpr Vec4 panel_fill{0.02f, 0.03f, 0.07f, 0.82f}, dialog_fill{0.02f, 0.03f, 0.07f, 0.94f};
inline constexpr Vec4 hud_fill{0.02f, 0.03f, 0.06f, 0.6f};
constexpr Vec4 white(float alpha) { return {1, 1, 1, alpha}; }
constexpr Vec4 black(float alpha) { return {0, 0, 0, alpha}; }
constexpr Vec4 faded(Vec4 colour, float alpha) { return {colour.x, colour.y, colour.z, colour.w * alpha}; }

// Green above a half, amber above a quarter, then red.
Vec4 health_colour(float share);

enum class State : std::uint8_t { idle, focused, chosen, disabled };
constexpr State state(bool focused, bool chosen = false) {
    return chosen ? State::chosen : focused ? State::focused : State::idle;
}

// The size at which the words fit on one line, at most `size`.
float fitting_size(std::string_view words, float size, float width);

// The given box in the colours of its state.
Box styled(Box box, State state);
Box panel(Box box);

void button(Tree& tree, std::string_view words, State state, Id id, const Box& box = {}, float size = 21);
// One of several values to choose from.
void chip(Tree& tree, std::string_view words, State state, Id id, float width, float size = 16);
// Things of these widths beside each other, in as many lines as they need; `put(i)` draws one.
template <class Put>
void in_lines(Tree& tree, std::span<const float> widths, float width, float gap, Put put) {
    tree.box({.flow = Flow::column, .gap = gap}, [&] {
        for (std::size_t i = 0; i < widths.size();)
            tree.box({.gap = gap, .across = Place::centre}, [&] {
                float left = width;
                do {
                    left -= widths[i] + gap;
                    put(i);
                } while (++i < widths.size() && left >= widths[i]);
            });
    });
}
void check(Tree& tree, bool on, std::string_view words, State state, Id id);

struct Entry {  // what stands in a field
    std::string text;
    bool placeholder = false;
    bool typing = false;  // typed letters go there
};
void field(Tree& tree, const Entry& entry, bool focused, Id id, Box box = {});
void bar(Tree& tree, float share, Vec4 colour, Box box, std::string_view words = {}, float size = 12);
void note(Tree& tree, std::string_view words, Box box = {}, Vec4 colour = dim);
// The head of a page: a back button, if `back` isn't empty, a title and a subtitle.
void header(Tree& tree, std::string_view back, State state, Id id, std::string_view title, std::string_view subtitle,
            Box box = {});
// Along the bottom of the window.
void hint_bar(Tree& tree, std::string_view words);

inline constexpr float hint_height = 38;

}  // namespace parts
}  // namespace qv_show
