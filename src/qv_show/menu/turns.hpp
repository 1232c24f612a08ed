#pragma once

#include <array>
#include <string>
#include <vector>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

// The face under the player's fighter with an arrow for every turn of the Cube.
struct TurnsView {
    struct Arrow {
        std::string note;
        Vec4 colour = parts::dim;
    };
    std::string title, header, line, hint;
    std::vector<std::string> layers;  // from the player's own to the farthest
    int size = 2;
    struct Room {
        Vec4 colour;
        bool own = false;  // the player's
    };
    // As they lie now; while an arrow has the focus, as its turn would leave them.
    std::vector<Room> cells;                      // row by row, the farthest first
    std::array<std::vector<Room>, 4> neighbours;  // over the edges: left, far, right, near
    // For each column towards the player and away, each row left and right, each layer anticlockwise and clockwise.
    std::vector<Arrow> arrows;
    int focus = -1;
};
void draw(engine::ui::Tree& tree, const TurnsView& view);

// Only the rooms, each `cell` wide, with a strip around them for the rooms over the edges.
inline constexpr float turns_strip = 12, turns_rim = turns_strip + 3;
void draw_face(engine::ui::Tree& tree, const TurnsView& view, float cell);

}  // namespace qv_show
