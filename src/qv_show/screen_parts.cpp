#include "qv_show/screen_parts.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/table.hpp"
#include "qv_show/biomes.hpp"

namespace qv_show {

Vec4 race_colour(qv_sim::config::Race race) {
    constexpr qv_base::Table<qv_sim::config::Race, Vec4> colours{{{0.42f, 0.88f, 0.42f, 1},
                                                                  {0.42f, 0.68f, 1, 1},
                                                                  {1, 0.42f, 0.36f, 1},
                                                                  {1, 0.66f, 0.24f, 1},
                                                                  {0.98f, 0.9f, 0.32f, 1},
                                                                  {0.78f, 0.86f, 1, 1},
                                                                  {0.98f, 0.36f, 0.8f, 1},
                                                                  {0.5f, 0.47f, 0.96f, 1},
                                                                  {0.2f, 0.92f, 0.78f, 1},
                                                                  {0.62f, 1, 0.12f, 1},
                                                                  {1, 0.56f, 0.66f, 1},
                                                                  {0.78f, 0.6f, 0.44f, 1}}};
    return colours[race];
}

Vec4 biome_colour(qv_sim::config::Biome biome) { return engine::with_w(look_of(biome).colour, 1); }

namespace parts {

Vec4 health_colour(float share) {
    if (share > 0.5f) return {0.2f, 0.8f, 0.3f, 1};
    return share > 0.25f ? Vec4{0.95f, 0.75f, 0.15f, 1} : Vec4{0.95f, 0.2f, 0.15f, 1};
}

Box styled(Box box, State state) {
    constexpr struct {
        Vec4 fill, edge;
    } looks[] = {
        {white(0.06f), white(0)}, {faded(blue, 0.12f), blue}, {faded(blue, 0.3f), blue}, {white(0.03f), white(0)}};
    const auto& look = looks[static_cast<std::size_t>(state)];
    box.fill = look.fill;
    box.edge = look.edge;
    return box;
}

float fitting_size(std::string_view words, float size, float width) {
    const float wide = engine::text::sans().width(words, size);
    return wide > width ? std::floor(2 * size * width / wide) / 2 : size;
}

Box panel(Box box) {
    box.border = sides(1);
    box.edge = white(0.1f);
    box.corner = 10;
    if (box.fill.w == 0) box.fill = panel_fill;
    return box;
}

void button(Tree& tree, std::string_view words, State state, Id id, const Box& box, float size) {
    Box look = styled(box, state);
    if (look.height.kind == engine::ui::Length::automatic) look.height = units(44);
    if (look.padding.left == 0) look.padding = sides(18, 0);
    look.border = sides(2);
    look.corner = 6;
    look.across = Place::centre;
    tree.box(
        look, [&] { tree.text(words, {.size = size, .colour = state == State::disabled ? faint : ink}); }, id);
}

void chip(Tree& tree, std::string_view words, State state, Id id, float width, float size) {
    Box box = styled({.height = units(30),
                      .min_width = units(width),
                      .padding = sides(10, 0),
                      .border = sides(1),
                      .shrink = 0,
                      .along = Place::centre,
                      .across = Place::centre,
                      .corner = 5},
                     state);
    if (state == State::idle) box.edge = white(0.18f);
    tree.box(
        box,
        [&] { tree.text(words, {.size = size, .colour = state == State::disabled ? faint : ink, .wraps = false}); },
        id);
}

void check(Tree& tree, bool on, std::string_view words, State state, Id id) {
    tree.box(
        {.gap = 8, .across = Place::centre},
        [&] {
            tree.box({.width = units(18),
                      .height = units(18),
                      .border = sides(1),
                      .shrink = 0,
                      .along = Place::centre,
                      .across = Place::centre,
                      .fill = on ? faded(blue, 0.3f) : white(0.05f),
                      .edge = on || state == State::focused ? blue : white(0.18f),
                      .corner = 4},
                     [&] { tree.text(on ? "✓" : "", {.size = 14}); });
            tree.text(words, {.size = 14, .colour = state == State::disabled ? faint : ink});
        },
        id);
}

void field(Tree& tree, const Entry& entry, bool focused, Id id, Box box) {
    focused = focused || entry.typing;
    if (box.height.kind == engine::ui::Length::automatic) box.height = units(32);
    box.padding = sides(10, 0);
    box.border = sides(focused ? 2.0f : 1.0f);
    box.across = Place::centre;
    box.fill = black(0.35f);
    box.edge = focused ? blue : white(0.18f);
    box.corner = 5;
    tree.box(
        box, [&] { tree.text(entry.text, {.size = 18, .colour = entry.placeholder ? dim : ink, .wraps = false}); }, id);
}

void bar(Tree& tree, float part, Vec4 colour, Box box, std::string_view words, float size) {
    box.along = box.across = Place::centre;
    box.border = sides(1);
    box.fill = black(0.5f);
    box.edge = white(0.5f);
    tree.box(box, [&] {
        tree.box({.width = share(std::clamp(part, 0.0f, 1.0f)),
                  .height = all,
                  .pin = Pin{units(0), units(0)},
                  .fill = colour});
        if (!words.empty()) tree.text(words, {.size = size, .wraps = false});
    });
}

void note(Tree& tree, std::string_view words, Box box, Vec4 colour) {
    tree.text(words, {.size = 13, .colour = colour, .leading = 3}, box);
}

void header(Tree& tree, std::string_view back, State state, Id id, std::string_view title, std::string_view subtitle,
            Box box) {
    box.gap = 18;
    box.across = Place::centre;
    tree.box(box, [&] {
        if (!back.empty())
            button(tree, back, state, id, {.height = units(36), .padding = sides(14, 0), .shrink = 0}, 18);
        tree.text(title, {.size = 30}, {.shrink = 0});
        tree.text(subtitle, {.size = 15, .colour = dim, .leading = 2});
    });
}

void hint_bar(Tree& tree, std::string_view words) {
    tree.box({.width = all,
              .min_height = units(hint_height),
              .padding = sides(16, 8),
              .along = Place::centre,
              .across = Place::centre,
              .pin = Pin{.left = units(0), .bottom = units(0)},
              .fill = black(0.55f)},
             [&] { tree.text(words, {.size = 15, .colour = dim, .align = Place::centre, .leading = 3}); });
}

}  // namespace parts
}  // namespace qv_show
