#include <algorithm>
#include <cmath>
#include <numbers>

#include "qv_show/hud/pieces.hpp"

namespace qv_show::hud {

using namespace parts;

namespace {

constexpr float margin = 12, grid = 132, gap = 4, whole = grid + 2 * margin;
constexpr int most_lettered = 4;  // cells of a larger Cube have no room for letters

float side_of(int size) { return (grid - gap * static_cast<float>(size - 1)) / static_cast<float>(size); }

// Black is legible on all rooms but the darkest.
Vec4 ink_on(Vec4 fill) {
    const float light = 0.3f * fill.x + 0.6f * fill.y + 0.1f * fill.z;
    return light > 0.3f ? Vec4{0, 0, 0, 1} : Vec4{0.85f, 0.88f, 0.95f, 1};
}

// A diamond, unlike everything else on the map.
void draw_guardian(Tree& tree, float size, Pin pin = {}) {
    tree.box({.width = units(size),
              .height = units(size),
              .border = sides(1),
              .shrink = 0,
              .pin = pin,
              .fill = guardian_colour,
              .edge = black(0.85f),
              .turn = std::numbers::pi_v<float> / 4});
}

// The texts of a cell are in its corners towards the outside of the map, the sign for darkness in its inner half.
void draw_signs(Tree& tree, const MapView& map, std::size_t index, const HudImages& images) {
    const MapView::Cell& cell = map.cells[index];
    const auto size = static_cast<std::size_t>(map.size);
    const bool top = index / size == 0, left = index % size == 0;
    const float side = side_of(map.size), letters = std::min(14.0f, side * 0.36f), off_side = map.size > 3 ? 3 : 5;
    const auto corner = [&](bool at_left, bool at_top, float inset, float down) {
        Pin pin;
        (at_left ? pin.left : pin.right) = units(inset);
        (at_top ? pin.top : pin.bottom) = units(down);
        return pin;
    };
    // The player's arrow would hide them.
    const auto is_hidden = [&](float Vec2::*along, bool first) {
        if (!cell.own || !map.own) return false;
        const float spot = (*map.own).*along;
        return (spot - std::floor(spot) < 0.5f) == first;
    };
    const bool narrow = map.size > 3;
    const bool away = top != (!cell.goes_dark && is_hidden(&Vec2::y, top));
    const bool aside = left != (narrow && !cell.guarded && is_hidden(&Vec2::x, left));
    const Vec4 ink = ink_on(cell.colour);
    tree.text(cell.letters, {.size = letters, .colour = ink, .wraps = false, .shadow = {}},
              {.pin = corner(aside, away, off_side, 3)});
    if (cell.changes)
        tree.text("?", {.size = letters * 1.3f, .colour = ink, .shadow = {}},
                  {.pin = corner(!aside, cell.guarded ? top : away, off_side + 1, 1)});
    if (cell.guarded)
        draw_guardian(tree, std::clamp(0.2f * side, 7.0f, 11.0f), corner(!left, !top, off_side, off_side));
    if (!cell.goes_dark) return;
    const float sign = std::clamp(0.46f * side, 12.0f, 26.0f), off = std::max(((side - 6) / 2 - sign) / 2, 1.5f);
    const float beside_arrow = aside ? off : side - sign - off;
    Pin pin{.left = units(narrow && cell.own ? beside_arrow : (side - sign) / 2)};
    (top ? pin.bottom : pin.top) = units(off);
    tree.picture(images.dark_sign, white(1), {.width = units(sign), .height = units(sign), .pin = pin});
}

void draw_neighbours(Tree& tree, const MapView& map, const HudImages& images) {
    constexpr float thick = 7, sign = 12;
    const float side = side_of(map.size);
    const Pin pins[] = {{units(1), units(margin)},
                        {units(margin), units(1)},
                        {units(whole - thick - 1), units(margin)},
                        {units(margin), units(whole - thick - 1)}};
    for (std::size_t i = 0; i < 4; ++i) {
        const bool upright = i % 2 == 0;
        tree.box({.flow = upright ? Flow::column : Flow::row, .gap = gap, .pin = pins[i]}, [&] {
            for (const MapView::Neighbour& room : map.neighbours[i])
                tree.box({.width = units(upright ? thick : side),
                          .height = units(upright ? side : thick),
                          .shrink = 0,
                          .along = Place::centre,
                          .across = Place::centre,
                          .fill = room.colour},
                         [&] {
                             if (room.goes_dark)
                                 tree.picture(images.dark_sign, white(1),
                                              {.width = units(sign), .height = units(sign), .shrink = 0});
                             if (room.guarded) draw_guardian(tree, 7);
                         });
        });
    }
}

}  // namespace

void draw_map(Tree& tree, const MapView& map, const HudImages& images) {
    const float side = side_of(map.size), pitch = side + gap;
    // A spot of the face, gaps included.
    const auto place = [&](Vec2 spot, float size) {
        return Pin{units(margin + spot.x * (grid + gap) / static_cast<float>(map.size) - gap / 2 - size / 2),
                   units(margin + spot.y * (grid + gap) / static_cast<float>(map.size) - gap / 2 - size / 2)};
    };
    tree.box({.width = units(whole), .height = units(whole), .shrink = 0}, [&] {
        draw_neighbours(tree, map, images);
        for (std::size_t i = 0; i < map.cells.size(); ++i) {
            const auto row = static_cast<float>(i / static_cast<std::size_t>(map.size)),
                       column = static_cast<float>(i % static_cast<std::size_t>(map.size));
            const auto& cell = map.cells[i];
            tree.box({.width = units(side),
                      .height = units(side),
                      .border = sides(cell.own ? 2.0f : 0.0f),
                      .pin = Pin{units(margin + column * pitch), units(margin + row * pitch)},
                      .fill = cell.colour,
                      .edge = white(cell.own ? 1 : 0)});
            if (map.size > most_lettered) continue;
            tree.box({.width = units(side),
                      .height = units(side),
                      .pin = Pin{units(margin + column * pitch), units(margin + row * pitch)}},
                     [&] { draw_signs(tree, map, i, images); });
        }
        for (const MapView::Spot& mate : map.mates)
            tree.box({.width = units(13),
                      .height = units(13),
                      .border = sides(2),
                      .pin = place(mate.at, 13),
                      .fill = mate.colour,
                      .edge = black(0.85f),
                      .corner = 6.5f});
        if (!map.own) return;
        const float arrow = map.size > most_lettered ? 24 : std::min(24.0f, 0.6f * side);  // beside the letters
        tree.picture(
            images.arrow, white(1),
            {.width = units(arrow), .height = units(arrow), .pin = place(*map.own, arrow), .turn = map.heading});
    });
}

}  // namespace qv_show::hud
