#pragma once

#include <optional>

#include "qv_sim/arena/arena.hpp"

// Which borders can be passed, and how wall-phasers pass them where there is no gate.
namespace qv_sim::arena {

// Whether a turning layer shuts the border between a room and its neighbour.
bool is_veiled(const Site& site, qv_cube::Room room, const qv_cube::Neighbour& neighbour);

// Whether those who phase through walls can do so on this border: one of the rooms has soft walls.
bool is_soft_border(const Arena& arena, qv_cube::Room room, const qv_cube::Neighbour& neighbour);

// The wall that a standing fighter touches.
struct WallContact {
    map::RoomSide side{};
    float along = 0;     // metres from the start of the side
    float distance = 0;  // from the axis of the body to the wall
    Vec3 into_room;      // from the wall, a unit vector
};
std::optional<WallContact> find_wall_contact(const Site& site, qv_cube::Room room, Vec3 feet);

struct Crossing {
    Vec3 near, far;  // where the feet are before and after, clear of the wall
    Vec3 into_room;  // from the wall, a unit vector
};

// Through the wall on a side of a room, `along` metres from its start. None in a gate, or when one can't stand there.
std::optional<Crossing> crossing_at(const Site& site, qv_cube::Room room, map::RoomSide side, float along);

// The nearest such place, searched in steps of a quarter of a metre.
std::optional<Crossing> crossing_near(const Site& site, qv_cube::Room room, map::RoomSide side, float along);

}  // namespace qv_sim::arena
