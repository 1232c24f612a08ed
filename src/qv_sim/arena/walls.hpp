#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "qv_base/vec.hpp"
#include "qv_sim/arena/purpose.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/geom/shape.hpp"

// The walls of the Cube stay in place however it turns: along every cut between layers a seam wall runs all the way
// round it, and along every edge a fence, on the diagonal between the two faces. Each border between two rooms has one
// gate, open at the top.
namespace qv_sim::arena {

using qv_base::Vec3;

inline constexpr float wall_half_thickness = 0.25f;

struct Walls {
    geom::Shape shape;
    float height = 0;
    float gate_half = 0;
    // The middles of the gates along a wall, measured from the middle line of the face. Its other half mirrors them.
    std::array<float, 5> gates{};
    std::uint8_t gate_count = 0;
};
Walls make_walls(const geom::Shape& shape, const config::ArenaConfig& config);

enum class WallKind : std::uint8_t { Seam, Fence };

struct WallHit {
    float distance = 0;
    Vec3 normal;
    WallKind kind{};
};

// The first wall that a ray hits; `direction` is a unit vector.
std::optional<WallHit> cast_at_walls(const Walls& walls, const LineRules& rules, Vec3 origin, Vec3 direction,
                                     float length, Find find = Find::Nearest);

// The nearest wall, if it is closer than `reach`: the distance is below 0 inside, the normal leads out of the wall.
std::optional<WallHit> nearest_wall(const Walls& walls, Vec3 point, float reach);

}  // namespace qv_sim::arena
