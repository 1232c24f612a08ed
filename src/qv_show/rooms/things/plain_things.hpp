#pragma once

#include <span>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_show/rooms/things/sculptor.hpp"
#include "qv_sim/arena/arena.hpp"

// The things of a room built of simple bodies, for cards that models would be too much for, and for things that have no
// model.
namespace qv_show::rooms {

// All that one bumps into. Seen from afar, bodies have few facets, and what is smaller than `finest` metres is left
// out.
PlainThings plain_things(const qv_sim::arena::Arena& arena, qv_cube::Room room, float finest = 0);
// One piece of the layout, without the wide crown, which gives way to an eye that comes near.
PlainThings plain_body(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
bool plain_body_glows(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
// Half the width of the crown in metres; 0: it has none.
float plain_crown_size(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
engine::asset::Mesh plain_crown(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
PlainThings plain_ornaments(const qv_sim::arena::Arena& arena, qv_cube::Room room,
                            std::span<const qv_sim::arena::Decoration> ornaments);

}  // namespace qv_show::rooms
