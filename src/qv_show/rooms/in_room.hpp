#pragma once

#include "qv_cube/cube.hpp"

namespace qv_show::rooms {

// What belongs to a room. A component.
struct InRoom {
    qv_cube::Room room = 0;
};

}  // namespace qv_show::rooms
