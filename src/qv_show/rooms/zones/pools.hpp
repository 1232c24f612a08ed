#pragma once

#include "qv_show/rooms/zones/patches.hpp"
#include "qv_show/rooms/zones/shores.hpp"

// Water, lava, dark wells and clearings: all patches of a kind are one pool.
namespace qv_show::rooms {

void add_pool_surface(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Patches& patches, const Shore& shore,
                      engine::asset::Mesh& cap);

// The band around a pool. It continues half a metre under the cap, or over it in the case of gravel.
void add_shore_band(const qv_sim::arena::Arena& arena, const Patches& patches, const Shore& shore,
                    engine::asset::Mesh& rim);

}  // namespace qv_show::rooms
