#pragma once

#include <optional>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "engine/render/scene.hpp"
#include "qv_sim/arena/arena.hpp"

// What hangs in the rooms and shines. All in the coordinates of the block.
namespace qv_show::rooms {

using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

inline constexpr float lamp_height = 12;

// A ring hangs over every room. The great lamp on one of its arms shines aslant and casts the shadows, so that things
// have a bright side and a dark one; the small ones on the others brighten what lies in the shade. Those on the posts
// of the gates show the ways out. A pixel pays for every lamp that reaches it: so the great one ends in the next rooms,
// the others in their own, and the one in the middle of the ring only glows.
enum class Fitting : std::uint8_t { great, small, gate };
struct HungLamp {
    Fitting fitting{};
    engine::render::Lamp light;
};
std::vector<HungLamp> lamps_of(const Arena& arena, qv_cube::Room room);
engine::render::Lamp lamp_of(const Arena& arena, qv_cube::Room room);  // the great one
// What lies beside lava is lit by it, as one sees while nothing else lights the room.
std::vector<engine::render::Lamp> lava_light(const Arena& arena, qv_cube::Room room);
// One that lights all of the room alike, from over its middle.
engine::render::Lamp even_lamp_of(const Arena& arena, qv_cube::Room room);

// What hung there before, for comparing: a light that shines all around, and a costly set of wide ones.
engine::render::Lamp as_point(engine::render::Lamp lamp);
std::vector<engine::render::Lamp> wide_lamps_of(const Arena& arena, qv_cube::Room room);

// What one sees of them: the casing, and what glows.
struct LampMeshes {
    Mesh casing, lens;
};
LampMeshes ring_of_lamps();  // the same for all rooms; y is up, the great lamp towards x
engine::Transform place_of_ring(const Arena& arena, qv_cube::Room room);
// The line of light along the ring. `bold`: so that it doesn't fall into dots where edges aren't smoothed.
Mesh ring_line(bool bold);
LampMeshes lamps_at_gates(const Arena& arena, qv_cube::Room room);  // in the coordinates of the block

}  // namespace qv_show::rooms
