#pragma once

#include <cstdint>

#include "qv_cube/cube.hpp"

namespace qv_show::rooms {

// How something looks when the lights of its room are out.
enum class InDark : std::uint8_t {
    surface,  // as starlight shows it
    thing,    // likewise, for meshes that are never baked; a little brighter, or dark sides look like holes
    unlit,    // likewise, for materials that lamps don't light
    glow,     // a faint glow
    shines,   // as bright as always
    crystal,  // a little darker, so that fighters stand out in front of it
    alarm,    // a red warning
};

// Component of everything that belongs to a room.
struct InRoom {
    qv_cube::Room room = 0;
    InDark in_dark = InDark::surface;
};

}  // namespace qv_show::rooms
