#include "qv_show/menu/turns.hpp"

namespace qv_show {

using namespace parts;

namespace {

void arrow(Tree& tree, const TurnsView& view, std::size_t number, std::string_view sign, float width, float height) {
    const auto& what = view.arrows[number];
    tree.box(
        styled({.flow = Flow::column,
                .width = units(width),
                .height = units(height),
                .border = sides(1),
                .gap = 1,
                .shrink = 0,
                .along = Place::centre,
                .across = Place::centre,
                .corner = 4},
               state(static_cast<int>(number) == view.focus)),
        [&] {
            tree.text(sign, {.size = 13, .colour = what.colour, .wraps = false});
            if (!what.note.empty()) tree.text(what.note, {.size = 11, .colour = what.colour, .wraps = false});
        },
        id_of(Page::turns, number));
}

}  // namespace

void draw_face(Tree& tree, const TurnsView& view, float cell) {
    const auto size = static_cast<std::size_t>(view.size);
    const float face = cell * static_cast<float>(size), whole = face + 2 * turns_rim;
    const auto draw_room = [&](Vec2 at, Vec2 extent, const TurnsView::Room& room) {
        tree.box({.width = units(extent.x),
                  .height = units(extent.y),
                  .border = sides(room.own ? 3.0f : 0.0f),
                  .pin = Pin{units(at.x), units(at.y)},
                  .fill = room.colour,
                  .edge = white(room.own ? 1 : 0),
                  .corner = 3});
    };
    const auto place = [&](std::size_t i) { return turns_rim + static_cast<float>(i) * cell + 1.5f; };
    const float side = cell - 3, far_edge = whole - turns_strip;
    tree.box({.width = units(whole), .height = units(whole), .shrink = 0}, [&] {
        for (std::size_t i = 0; i < view.cells.size(); ++i)
            draw_room({place(i % size), place(i / size)}, {side, side}, view.cells[i]);
        for (std::size_t edge = 0; edge < view.neighbours.size(); ++edge)
            for (std::size_t i = 0; i < view.neighbours[edge].size(); ++i) {
                const float across = edge < 2 ? 0 : far_edge;
                const bool upright = edge % 2 == 0;
                draw_room(upright ? Vec2{across, place(i)} : Vec2{place(i), across},
                          upright ? Vec2{turns_strip, side} : Vec2{side, turns_strip}, view.neighbours[edge][i]);
            }
    });
}

void draw(Tree& tree, const TurnsView& view) {
    if (view.arrows.empty()) return;  // there is no match yet
    const auto size = static_cast<std::size_t>(view.size);
    constexpr float high = 34, wide = 54, gap = 4;  // wide enough for the longest reason against a turn
    const float cell = 200 / static_cast<float>(view.size);
    const auto across = [&](std::size_t sign, std::string_view picture) {  // a row of arrows over or under the columns
        tree.box({.padding = {wide + gap + turns_rim, 0, 0, 0}}, [&] {
            for (std::size_t i = 0; i < size; ++i) arrow(tree, view, 2 * i + sign, picture, cell, high);
        });
    };
    const auto beside = [&](std::size_t sign, std::string_view picture) {
        tree.box({.flow = Flow::column, .padding = {0, turns_rim, 0, 0}}, [&] {
            for (std::size_t i = 0; i < size; ++i) arrow(tree, view, 2 * (size + i) + sign, picture, wide, cell);
        });
    };
    // Below the lines about the next turn, and above the Cube in the player's hands.
    tree.box({.width = all, .padding = {0, 84, 0, 0}, .along = Place::centre, .pin = Pin{}}, [&] {
        tree.box(panel({.width = units(700), .padding = sides(20, 14), .gap = 24}), [&] {
            tree.box({.flow = Flow::column, .gap = gap, .shrink = 0}, [&] {
                across(1, "▲");
                tree.box({.gap = gap}, [&] {
                    beside(0, "◀");
                    draw_face(tree, view, cell);
                    beside(1, "▶");
                });
                across(0, "▼");
            });
            tree.box({.flow = Flow::column, .gap = 6, .grow = 1}, [&] {
                tree.text(view.title, {.size = 19});
                tree.text(view.header, {.size = 13, .colour = dim, .leading = 2});
                for (std::size_t i = 0; i < size; ++i)
                    tree.box({.gap = 6, .across = Place::centre}, [&] {
                        arrow(tree, view, 2 * (2 * size + i), "↺", wide, high);
                        tree.text(view.layers[i], {.size = 13, .align = Place::centre}, {.grow = 1});
                        arrow(tree, view, 2 * (2 * size + i) + 1, "↻", wide, high);
                    });
                tree.text(view.line, {.size = 13, .leading = 2}, {.grow = 1});
                tree.text(view.hint, {.size = 12, .colour = dim});
            });
        });
    });
}

}  // namespace qv_show
