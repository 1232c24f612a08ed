#pragma once

#include <cstdint>

#include "qv_cube/move.hpp"
#include "qv_cube/shape.hpp"
#include "qv_film/film.hpp"

// Turns of the Cube as seen by a fighter on one of its faces.
namespace qv_film {

// Out of the face under the fighter's feet, ahead and to the right: each along an axis of the Cube.
struct TurnAxes {
    Vec3 normal, forward, right;
};
TurnAxes turn_axes(qv_cube::Face face, Vec3 look);

enum class ArrowKind : std::uint8_t { column, row, layer };

// Layers count from the left column, the far row or the fighter's own layer. `second`: away, to the right, clockwise.
qv_cube::Move arrow_move(const TurnAxes& axes, int size, ArrowKind kind, int layer, bool second);
qv_cube::Move arrow_move(const TurnAxes& axes, int size, Arrow arrow);

}  // namespace qv_film
