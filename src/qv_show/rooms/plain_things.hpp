#pragma once

#include <span>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

// The things of a room built of simple bodies, for cards that models would be too much for, and for things that have no
// model.
namespace qv_show::rooms {

struct PlainThings {
    engine::asset::Mesh solid, glowing;
};
// All that one bumps into. Seen from afar, bodies have few facets, and what is smaller than `finest` metres is left
// out.
PlainThings plain_things(const qv_sim::arena::Arena& arena, qv_cube::Room room, float finest = 0);
PlainThings plain_things(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::span<const std::size_t> pieces);
// The same without the wide crowns, each of which gives way to an eye that comes near.
PlainThings plain_bodies(const qv_sim::arena::Arena& arena, qv_cube::Room room);
struct PlainCrown {
    std::size_t piece = 0;
    float half_size = 0;  // metres
};
std::vector<PlainCrown> plain_crowns(const qv_sim::arena::Arena& arena, qv_cube::Room room);
engine::asset::Mesh plain_crown(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);
PlainThings plain_ornaments(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::rooms
