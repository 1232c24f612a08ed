#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "qv_base/vec.hpp"
#include "qv_cube/cube.hpp"
#include "qv_sim/arena/layout.hpp"
#include "qv_sim/arena/purpose.hpp"
#include "qv_sim/arena/solids.hpp"
#include "qv_sim/arena/walls.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/geom/body.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/map/room_frame.hpp"
#include "qv_sim/map/veils.hpp"

namespace qv_sim::nav {
struct Grid;
}

// All rooms of a match with what stands in them. An arena never changes after it is made: a match, its copies and the
// views share one, and whoever builds it from the same settings gets the same. What does change, the Cube and the veils
// of a turning layer, is handed in with every question, as a Site.
namespace qv_sim::arena {

// A standing capsule: the feet are `radius` under the middle of the lower ball.
struct Body {
    float radius = 0, height = 0;
};

struct Ends {
    Vec3 from, to;
};

struct Arena {
    geom::Shape shape;
    config::ArenaConfig config;
    Body fighter;
    Walls walls;

    // By room.
    std::vector<map::RoomFrame> frames;
    std::vector<std::array<Ends, 4>> gates;  // by side, as on the solved Cube
    std::vector<Layout> layouts;
    std::vector<std::shared_ptr<const nav::Grid>> grids;

    std::vector<BlockSolids> blocks;  // by block: the pieces of its rooms, sorted for quick search
};

// One layout and one grid for every room.
std::shared_ptr<const Arena> make_arena(int size, const config::ArenaConfig& config, Body fighter,
                                        std::vector<Layout> layouts,
                                        std::vector<std::shared_ptr<const nav::Grid>> grids);

// The arena as it stands at one moment of a match.
struct Site {
    const Arena& arena;
    const qv_cube::Cube& cube;
    map::Veils veils = {};
};

// ---- Places ----

// The point of the floor at (u, v) of a room. Past a ridge the floor bends down; u and v then go on in the plane of the
// flat floor, up to the edge radius beyond it.
Vec3 floor_point(const Site& site, qv_cube::Room room, Vec2 at);

// (u, v) of the floor under a point and the point's height over it. The point may lie over any other room.
Vec3 room_coords(const Site& site, qv_cube::Room room, Vec3 point);

// The same for directions; their third coordinate leads away from the flat floor.
Vec3 world_direction(const Site& site, qv_cube::Room room, Vec3 in_room);
Vec3 room_direction(const Site& site, qv_cube::Room room, Vec3 in_world);

qv_cube::Room room_under(const Site& site, Vec3 point);

Vec3 marker_point(const Site& site, qv_cube::Room room, Marker marker);

// The side of a room on which a neighbour lies.
map::RoomSide side_towards(const Site& site, qv_cube::Room room, const qv_cube::Neighbour& neighbour);

Ends gate_ends(const Site& site, qv_cube::Room room, map::RoomSide side);
Ends side_ends(const Site& site, qv_cube::Room room, map::RoomSide side);  // without the last metre at each end

// A pane that stands on the floor between two points of a room.
geom::Panel standing_panel(const Site& site, qv_cube::Room room, Vec2 from, Vec2 to, float height);

// ---- What stands in the way ----

enum class Obstacle : std::uint8_t { Floor, Veil, SeamWall, Fence, Prop };

struct Hit {
    float distance = 0;  // from the start
    Vec3 normal;
    Obstacle obstacle{};

    // Only of a prop.
    Material material{};
    qv_cube::Room room = 0;
    std::uint16_t piece = 0;  // in the layout of the room
};

// The first thing that a ray meets; `direction` is a unit vector.
std::optional<Hit> cast_ray(const Site& site, For purpose, Vec3 origin, Vec3 direction, float length);

// Whether nothing stands between two points.
bool line_clear(const Site& site, For purpose, Vec3 from, Vec3 to);

// Balls and bodies collide with whatever stops steps. Without `props`: only with walls, veils and the floor.

// The first thing that a moving ball hits. Use equal ends to test whether a place is free. Touching is no hit.
std::optional<Hit> sweep_sphere(const Site& site, Vec3 from, Vec3 to, float radius, bool props = true);

// The nearest wall or prop to the line between two points, if it is closer than `reach`; the distance is below 0 inside
// of it. Walls rise from the floor, so `low` has to be the end nearer to it.
std::optional<Hit> nearest_obstacle(const Site& site, Vec3 low, Vec3 high, float reach, bool props = true);

// Whether a body can stand on a point of the floor.
bool can_stand(const Site& site, Vec3 feet, Body body);

// Where a thing that is put at a point of a room comes to rest.
std::optional<Vec3> settle_point(const Site& site, qv_cube::Room room, Vec3 point);

}  // namespace qv_sim::arena
