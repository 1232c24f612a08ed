#pragma once

#include <optional>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "engine/render/scene.hpp"
#include "qv_sim/arena/arena.hpp"

// The lamps of the rooms, in the coordinates of the block.
namespace qv_show::rooms {

using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

inline constexpr float lamp_height = 12;

// A ring hangs over every room. The great lamp on one of its arms shines at an angle and casts the shadows, so that
// things have a bright side and a dark one; the small ones on the other arms brighten the shade. Those on the gate
// posts show the ways out. Each pixel pays for every lamp that reaches it, so the great one ends in the next rooms, the
// others in their own, and the one in the middle of the ring only glows.
enum class Fitting : std::uint8_t { great, small, gate };
struct HungLamp {
    Fitting fitting{};
    engine::render::Lamp light;
};
std::vector<HungLamp> lamps_of(const Arena& arena, qv_cube::Room room);
engine::render::Lamp great_lamp_of(const Arena& arena, qv_cube::Room room);
// The light that lava casts around it, visible only while the room's lamps are out.
std::vector<engine::render::Lamp> lava_light(const Arena& arena, qv_cube::Room room);
// A single lamp above the middle that lights the whole room evenly.
engine::render::Lamp even_lamp_of(const Arena& arena, qv_cube::Room room);

// Earlier lighting, kept for comparison: a point light, and an expensive set of wide lamps.
engine::render::Lamp as_point(engine::render::Lamp lamp);
std::vector<engine::render::Lamp> wide_lamps_of(const Arena& arena, qv_cube::Room room);

// The visible parts of lamps: the casing, and what glows.
struct LampMeshes {
    Mesh casing, lens;
};
LampMeshes ring_of_lamps();  // the same for all rooms; y is up, the great lamp towards x
engine::Transform place_of_ring(const Arena& arena, qv_cube::Room room);
// The line of light along the ring. `bold` keeps it from breaking into dots without good anti-aliasing.
Mesh ring_line(bool bold);
LampMeshes lamps_at_gates(const Arena& arena, qv_cube::Room room);  // in the coordinates of the block

}  // namespace qv_show::rooms
