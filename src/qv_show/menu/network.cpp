#include "qv_show/menu/network.hpp"

#include "engine/text/font.hpp"
#include "qv_show/menu/player_name.hpp"

namespace qv_show {

using namespace parts;

namespace {

using Kind = NetworkView::Kind;
using Line = NetworkView::Line;

constexpr float column_width = 540, label_width = 124;

// An entry of a list: its name, and below that its state.
void draw_listed(Tree& tree, const Line& line, Id id) {
    constexpr float side = 14, edge = 2, width = column_width - 2 * (side + edge);
    tree.box(
        styled({.flow = Flow::column,
                .padding = sides(side, 6),
                .border = sides(edge),
                .gap = 4,
                .shrink = 0,
                .corner = 6},
               line.state),
        [&] {
            tree.text(line.text, {.size = fitting_size(line.text, 17, width), .wraps = false});
            tree.text(line.note, {.size = 13, .colour = dim, .wraps = false});
        },
        id);
}

// The button that starts a battle is orange, as on all pages.
void draw_button(Tree& tree, const Line& line, Id id, bool paired) {
    const bool starts = line.row == NetRow::start && line.state != State::disabled;
    Box box = styled({.min_height = units(40),
                      .padding = sides(14, 0),
                      .border = sides(2),
                      .gap = 12,
                      .shrink = 0,
                      .along = Place::between,
                      .across = Place::centre,
                      .corner = 6},
                     line.state);
    if (paired) {
        box.flow = Flow::column;
        box.padding = sides(14, 5);
        box.gap = 3;
        box.along = Place::centre;
        box.across = Place::start;
        box.basis = units(0);
        box.grow = 1;
    }
    if (starts && line.on) box.fill = orange;
    tree.box(
        box,
        [&] {
            tree.text(line.text, {.size = 19, .colour = line.state == State::disabled ? faint : ink, .wraps = false},
                      {.shrink = 0});
            if (!line.note.empty())
                tree.text(line.note, {.size = 13, .colour = starts && line.on ? ink : dim, .leading = 2});
        },
        id);
}

void draw_steps(Tree& tree, const Line& line) {
    const auto arrow = [&](std::string_view sign, std::size_t step) {
        if (line.on)
            chip(tree, sign, State::idle, id_of(Page::network, static_cast<std::size_t>(line.row), step), 32);
        else
            tree.box({.width = units(34), .shrink = 0});
    };
    arrow("◀", step_back);
    if (line.row == NetRow::race)  // leads to the heroes
        chip(tree, line.value.text, State::idle, id_of(Page::network, static_cast<std::size_t>(line.row)), 190, 17);
    else
        tree.text(line.value.text,
                  {.size = fitting_size(line.value.text, 17, 190),
                   .colour = line.on ? ink : dim,
                   .align = Place::centre,
                   .wraps = false},
                  {.width = units(190), .shrink = 0});
    arrow("▶", step_forward);
}

// Side by side, to show that there are two.
void draw_places(Tree& tree, const Line& line) {
    const auto place = [&](std::string_view words, bool chosen, std::size_t step) {
        chip(tree, words, chosen || line.on ? state(false, chosen) : State::disabled,
             id_of(Page::network, static_cast<std::size_t>(line.row), step), 130);
    };
    place(line.value.text, !line.second, step_back);
    place(line.button, line.second, step_forward);
}

// The end of an address that is longer than its field: that is where the player types.
Entry visible_end(Entry entry, float width) {
    while (!entry.placeholder && engine::text::sans().width(entry.text, 18) > width) entry.text.erase(0, 1);
    return entry;
}

void draw_value(Tree& tree, const Line& line, Id id) {
    constexpr float button_width = 120, field_sides = 24, gap = 8;
    const bool focused = line.state == State::focused;
    Box row{.min_height = units(38),
            .padding = {9, 0, 0, 0},
            .margin = {-12, 0, 0, 0},  // its text lines up with the headings
            .border = {3, 0, 0, 0},
            .gap = gap,
            .shrink = 0,
            .across = Place::centre,
            .corner = 4};
    if (focused && line.kind != Kind::field) row.fill = faded(blue, 0.12f), row.edge = blue;
    tree.box(
        row,
        [&] {
            tree.text(line.text, {.size = 17, .colour = focused ? ink : dim, .wraps = false},
                      {.width = units(label_width), .shrink = 0});
            if (line.kind == Kind::places)
                draw_places(tree, line);
            else if (line.kind == Kind::field)
                field(tree,
                      line.button.empty()
                          ? line.value
                          : visible_end(line.value, column_width - label_width - button_width - field_sides - 3 * gap),
                      focused, id, {.min_width = units(0), .basis = units(0), .grow = 1});
            else
                draw_steps(tree, line);
            if (line.kind == Kind::field && !line.button.empty())
                chip(tree, line.button, State::idle,
                     id_of(Page::network, static_cast<std::size_t>(line.row), step_forward), button_width, 15);
            tree.text(line.note, {.size = 13, .colour = dim, .leading = 3}, {.max_width = units(170)});
        },
        id);
}

void draw_member(Tree& tree, const Line& line, float width) {
    constexpr float dot = 14, gap = 10;
    const float note = engine::text::sans().width(line.note, 13);
    tree.box({.width = units(width), .gap = gap, .shrink = 0, .across = Place::centre}, [&] {
        tree.box({.width = units(dot), .height = units(dot), .shrink = 0, .fill = line.colour, .corner = dot / 2});
        draw_player_name(tree, line.text, 16, width - dot - 2 * gap - note);
        tree.text(line.note, {.size = 13, .colour = dim, .wraps = false});
    });
}

void draw_line(Tree& tree, const Line& line, bool paired = false) {
    const Id id = id_of(Page::network, static_cast<std::size_t>(line.row), line.index);
    switch (line.kind) {
        case Kind::heading:
            return tree.text(line.text, {.size = 14, .colour = blue}, {.margin = {0, 8, 0, 0}, .shrink = 0});
        case Kind::note: return note(tree, line.text, {.shrink = 0});
        case Kind::alarm:
            return tree.text(line.text, {.size = 17, .colour = gold, .leading = 4},
                             {.margin = {0, 8, 0, 0}, .shrink = 0});
        case Kind::code: return tree.text(line.text, {.size = 60, .wraps = false}, {.shrink = 0});
        case Kind::member: return draw_member(tree, line, paired ? column_width / 2 - 4 : column_width);
        case Kind::button:
            if (line.row == NetRow::game || line.row == NetRow::room) return draw_listed(tree, line, id);
            return draw_button(tree, line, id, paired);
        case Kind::check:
            return tree.box({.gap = 12, .shrink = 0, .across = Place::centre}, [&] {
                check(tree, line.on, line.text, line.state, id);
                note(tree, line.note);
            });
        default: return draw_value(tree, line, id);
    }
}

void draw_column(Tree& tree, const std::vector<Line>& lines) {
    tree.box({.flow = Flow::column, .width = units(column_width), .gap = 5, .shrink = 0}, [&] {
        for (std::size_t i = 0; i < lines.size(); ++i) {
            if (i + 1 == lines.size() || !lines[i + 1].joined) {
                draw_line(tree, lines[i]);
                continue;
            }
            tree.box({.gap = 8, .shrink = 0}, [&] {
                draw_line(tree, lines[i], true);
                draw_line(tree, lines[i + 1], true);
            });
            ++i;
        }
    });
}

}  // namespace

void draw(Tree& tree, const NetworkView& view) {
    tree.box({.pin = Pin{share(0.5f), share(0.52f), units(48), units(50)}}, id_of(Page::stage, cube_place));
    tree.box(panel({.flow = Flow::column, .padding = sides(24, 18), .gap = 12, .pin = Pin{units(48), units(36)}}), [&] {
        header(tree, view.back, view.back_state, id_of(Page::network, static_cast<std::size_t>(view.back_row)),
               view.title, view.subtitle);
        tree.box({.gap = 36}, [&] {
            draw_column(tree, view.lines);
            if (!view.beside.empty()) draw_column(tree, view.beside);
        });
    });
    hint_bar(tree, view.hint);
}

}  // namespace qv_show
