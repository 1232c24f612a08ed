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
    const ThingLook* gleam = nullptr;  // of crystals, and of things that reflect shots
    float finest = 0;                  // metres; leaves out smaller parts and makes all others coarse. 0: full detail
};

// Carves one part after another, facet by facet, into the coordinates of the room's block. `wanted` selects the parts.
void carve(PlainThings& into, const qv_sim::geom::Shape& shape, const Carving& carving,
           const std::function<bool(const PlainPart&)>& wanted);

}  // namespace qv_show::rooms
