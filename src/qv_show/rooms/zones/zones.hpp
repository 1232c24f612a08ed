#pragma once

#include <optional>

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

// The patches of a floor that affect whoever stands in them, in the coordinates of the room's block.
namespace qv_show::rooms {

using engine::asset::Mesh;
using qv_sim::config::ZoneKind;

struct ZoneMeshes {
    Mesh cap;       // the flat middle
    Mesh rim;       // a ragged band along the edge
    Mesh dressing;  // what stands, lies or floats on it: grass, mist, litter, foam
};

// All patches of one kind in a room, or only one of them.
ZoneMeshes zone_meshes(const qv_sim::arena::Arena& arena, qv_cube::Room room, ZoneKind kind,
                       std::optional<std::size_t> only = {});

// The caps alone, with few corners.
Mesh coarse_zones(const qv_sim::arena::Arena& arena, qv_cube::Room room, ZoneKind kind);

}  // namespace qv_show::rooms
