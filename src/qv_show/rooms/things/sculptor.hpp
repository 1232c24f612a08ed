#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "engine/asset/mesh.hpp"
#include "qv_show/rooms/things/gleam.hpp"
#include "qv_show/rooms/things/plain_parts.hpp"
#include "qv_show/rooms/things/stand.hpp"

namespace qv_show::rooms {

struct PlainThings {
    engine::asset::Mesh solid, glowing;
};

// A thing that is to be carved.
struct Carving {
    const Stand& stand;
    qv_sim::config::PropKind thing{};
    std::span<const PlainPart> parts;
    Vec3 tint;
    std::uint64_t seed = 0;
    const ThingLook* gleam = nullptr;  // of what shots bounce off
    float finest = 0;                  // metres; what is smaller is left out, and all is coarse. 0: seen from nearby
};

// Carves one part after another, facet by facet, into the coordinates of the room's block. `wanted`: of its parts.
void carve(PlainThings& into, const qv_sim::geom::Shape& shape, const Carving& carving,
           const std::function<bool(const PlainPart&)>& wanted);

}  // namespace qv_show::rooms
