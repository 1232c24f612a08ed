#pragma once

#include <vector>

#include "qv_show/scene.hpp"

// Which rooms a picture needs.
namespace qv_show::rooms {

struct Wanted {
    RoomSet set;
    std::vector<qv_cube::Room> order;  // the nearest first
    std::size_t around = 0;            // how many of `order` lie around the eye
};

// Rooms within two borders of the eye, before and after the turn in progress; from outside or above the walls, also
// those of all visible faces.
Wanted wanted_rooms(const Scene& scene);

}  // namespace qv_show::rooms
