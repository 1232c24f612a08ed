#pragma once

#include <span>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_show/rooms/things/sculptor.hpp"
#include "qv_sim/arena/arena.hpp"

// The things of a room built of simple shapes, for computers too slow for models, and for things without a model.
namespace qv_show::rooms {

// All things that stop fighters. `finest`: for a view from afar, leaves out parts smaller than this many metres and
// gives the others few facets.
PlainThings plain_things(const qv_sim::arena::Arena& arena, qv_cube::Room room, float finest = 0);
// One piece of the layout without its wide crown, which fades out near the camera.
PlainThings plain_body(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
bool plain_body_glows(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
// Half the width of the crown in metres; 0: it has none.
float plain_crown_size(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
engine::asset::Mesh plain_crown(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
PlainThings plain_ornaments(const qv_sim::arena::Arena& arena, qv_cube::Room room,
                            std::span<const qv_sim::arena::Decoration> ornaments);

}  // namespace qv_show::rooms
