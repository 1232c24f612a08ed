#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "qv_base/vec.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/geom/shape.hpp"

// The walls of the Cube stand where they stand however it turns: on every cut between layers a seam wall runs all round
// it, and along every edge a fence on the diagonal between the two faces. Each room's border has one gate, open to the
// sky.
namespace qv_sim::arena {

using qv_base::Vec3;

inline constexpr float wall_half_thickness = 0.25f;

struct Gate {
    float center = 0;  // distance from the middle of the face, along the wall
    float from = 0, to = 0;
};

struct Walls {
    geom::Shape shape;
    float height = 0;
    std::uint8_t gate_count = 0;
    std::array<Gate, 5> gates{};  // of one half of a face; the other half is its mirror image
};
Walls make_walls(const geom::Shape& shape, const config::ArenaConfig& config);

struct WallHit {
    float distance = 0;
    Vec3 normal;
    bool fence = false;
};
std::optional<WallHit> cast_at_walls(const Walls& walls, Vec3 origin, Vec3 direction, float length);

// The nearest wall to a point, up to `reach` away; the distance is below 0 inside a wall.
struct WallNear {
    float distance = 0;
    Vec3 away;
    bool fence = false;
};
std::optional<WallNear> nearest_wall(const Walls& walls, Vec3 point, float reach);

}  // namespace qv_sim::arena
