#pragma once

#include "qv_base/fields.hpp"
#include "qv_cube/cube.hpp"

namespace qv_cube {

QV_RECORD(Move, direction, axis, layer)
QV_RECORD(Cube, size, orientations)

}  // namespace qv_cube
