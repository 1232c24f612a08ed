#pragma once

#include "qv_show/rooms/zones/patches.hpp"
#include "qv_show/rooms/zones/shores.hpp"

namespace qv_show::rooms {

// Adds what stands or lies on patches, from the `first` one on: grass, mist, pebbles and twigs, wires.
void dress(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Patches& patches, std::size_t first,
           engine::asset::Mesh& mesh);
// Adds what floats on pools: foam or a crust.
void cover(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Patches& patches, const Shore& shore,
           engine::asset::Mesh& mesh);

}  // namespace qv_show::rooms
