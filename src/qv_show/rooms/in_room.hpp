#pragma once

#include <cstdint>

#include "qv_cube/cube.hpp"

namespace qv_show::rooms {

// How something looks when the lights of its room are out.
enum class InDark : std::uint8_t {
    surface,  // as starlight shows it
    thing,    // likewise, though its mesh never keeps light; a little brighter, or its dark sides would look like holes
    unlit,    // likewise, though no lamp lights it that could go out
    glow,     // it glimmers
    shines,   // by itself, as ever
    crystal,  // likewise, but fighters stand out before it
    alarm,    // it warns, in red
};

// What belongs to a room. A component.
struct InRoom {
    qv_cube::Room room = 0;
    InDark in_dark = InDark::surface;
};

}  // namespace qv_show::rooms
