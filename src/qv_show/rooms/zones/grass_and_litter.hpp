#pragma once

#include "qv_show/rooms/zones/patches.hpp"
#include "qv_show/rooms/zones/shores.hpp"

namespace qv_show::rooms {

// What stands or lies on patches, from the `first` one on: blades, the puffs of a cloud, pebbles and twigs, wires.
void dress(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Patches& patches, std::size_t first,
           engine::asset::Mesh& mesh);
// What floats on pools: foam or a crust.
void cover(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Patches& patches, const Shore& shore,
           engine::asset::Mesh& mesh);

}  // namespace qv_show::rooms
