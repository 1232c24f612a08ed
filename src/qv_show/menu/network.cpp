#include "qv_show/menu/network.hpp"

namespace qv_show {

using namespace parts;

namespace {

using Kind = NetworkView::Kind;
using Line = NetworkView::Line;

void draw_button(Tree& tree, const Line& line, Id id) {
    tree.box(
        dressed({.height = units(36),
                 .padding = sides(14, 0),
                 .border = sides(2),
                 .gap = 12,
                 .shrink = 0,
                 .along = Place::between,
                 .across = Place::centre,
                 .corner = 6},
                line.state),
        [&] {
            tree.text(line.text, {.size = 19, .colour = line.state == State::disabled ? faint : ink, .wraps = false});
            tree.text(line.note, {.size = 13, .colour = dim, .wraps = false});
        },
        id);
}

void draw_value(Tree& tree, const Line& line, Id id) {
    const bool focused = line.state == State::focused;
    tree.box(
        {.height = units(34), .gap = 8, .shrink = 0, .across = Place::centre},
        [&] {
            tree.box({.width = units(116), .shrink = 0},
                     [&] { tree.text(line.text, {.size = 17, .colour = focused ? ink : dim, .wraps = false}); });
            if (line.kind == Kind::field) {
                field(tree, line.value, focused, id, {.width = units(300), .shrink = 0});
            } else {
                const auto arrow = [&](std::string_view sign, std::size_t step) {
                    if (line.state != State::disabled)
                        chip(tree, sign, State::idle, id_of(Page::network, static_cast<std::size_t>(line.row), step),
                             32);
                };
                arrow("◀", step_back);
                tree.box({.width = units(150), .shrink = 0, .along = Place::centre},
                         [&] { tree.text(line.value.text, {.size = 18, .wraps = false}); });
                arrow("▶", step_on);
            }
            note(tree, line.note);
        },
        id);
}

void draw_line(Tree& tree, const Line& line) {
    const Id id = id_of(Page::network, static_cast<std::size_t>(line.row), line.index);
    switch (line.kind) {
        case Kind::heading:
            return tree.text(line.text, {.size = 14, .colour = blue}, {.margin = {0, 8, 0, 0}, .shrink = 0});
        case Kind::note: return note(tree, line.text, {.shrink = 0});
        case Kind::alarm: return tree.text(line.text, {.size = 16, .colour = gold}, {.shrink = 0});
        case Kind::code: return tree.text(line.text, {.size = 60, .wraps = false}, {.shrink = 0});
        case Kind::member:
            return tree.box({.gap = 10, .shrink = 0, .across = Place::centre}, [&] {
                tree.box({.width = units(14), .height = units(14), .fill = line.colour, .corner = 7});
                tree.text(line.text, {.size = 16, .wraps = false});
                tree.text(line.note, {.size = 13, .colour = dim, .wraps = false});
            });
        case Kind::button: return draw_button(tree, line, id);
        case Kind::check: return check(tree, line.on, line.text, line.state, id);
        default: return draw_value(tree, line, id);
    }
}

void draw_column(Tree& tree, const std::vector<Line>& lines, float width) {
    tree.box({.flow = Flow::column, .width = units(width), .gap = 5, .shrink = 0}, [&] {
        for (const Line& line : lines) draw_line(tree, line);
    });
}

}  // namespace

void draw(Tree& tree, const NetworkView& view) {
    tree.box(panel({.flow = Flow::column, .padding = sides(24, 16), .gap = 5, .pin = Pin{units(48), units(24)}}), [&] {
        tree.text(view.title, {.size = 34});
        tree.text(view.subtitle, {.size = 15, .colour = dim}, {.margin = {0, 0, 0, 4}});
        tree.box({.gap = 32}, [&] {
            draw_column(tree, view.lines, view.beside.empty() ? 640 : 400);
            if (!view.beside.empty()) draw_column(tree, view.beside, 520);
        });
    });
    hint_bar(tree, view.hint);
}

}  // namespace qv_show
