#pragma once

#include <vector>

#include "qv_show/scene.hpp"

// Which rooms a picture needs.
namespace qv_show::rooms {

struct Wanted {
    RoomSet set;
    std::vector<qv_cube::Room> order;  // the nearest first
    std::size_t around = 0;            // so many of them lie around the eye
};

// Within two borders of the eye, now and after the turn that is under way; from outside, the faces that it sees.
Wanted wanted_rooms(const Scene& scene);

}  // namespace qv_show::rooms
