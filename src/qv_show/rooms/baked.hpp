#pragma once

#include <vector>

#include "engine/asset/mesh.hpp"
#include "engine/render/scene.hpp"
#include "qv_sim/arena/arena.hpp"

// The light of a room's own lamp and of its neighbours'. All in the coordinates of the block.
namespace qv_show::rooms {

using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

inline constexpr float lamp_height = 12;
// Hangs over the middle of its room and shines down.
engine::render::Lamp lamp_of(const Arena& arena, qv_cube::Room room);

// What hung there before, for comparing: a light that shines all around, and a costly set of wide ones.
engine::render::Lamp as_point(engine::render::Lamp lamp);
std::vector<engine::render::Lamp> wide_lamps_of(const Arena& arena, qv_cube::Room room);

// Processors that draw in place of a card can't light every pixel anew in each frame. What never moves in its room
// gets its light here, once: the mesh's colours become what its corners send to the eye, and its material need not be
// lit. `shadowed` is for what stands free; walls would shade themselves.
// The lamps of neighbours hang at the same places however the Cube is turned, so this light stays true.
Mesh baked(const Arena& arena, qv_cube::Room room, Mesh mesh, bool shadowed);

}  // namespace qv_show::rooms
