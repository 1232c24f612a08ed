#pragma once

#include <span>

#include "brenic/material.hpp"

// Surfaces that a stage of the game's own draws: they move with the seconds of the match, so that one moment always
// looks the same.
namespace brenic {

using engine::Vec2;
using engine::asset::Image;

// The floor of a room, in the frame of the thing that lies on it.
struct RoomFloor {
    Vec3 up{0, 1, 0}, u{1, 0, 0}, v{0, 0, 1};
};

// Water or lava. `shore` covers the floor and tells how far inside the pool a place is: from -0.5 m, black, to 4 m.
struct Pool {
    bool lava = false;
    RoomFloor floor;
    float side = 20;  // metres of the floor
    Vec2 origin;      // of the thing, on the floor
    Handle<Image> shore;
};
Material as_pool(Material base, const Pool& pool);

// Blades that bend in the wind; their feet stand `height` metres above the thing's origin.
struct Meadow {
    RoomFloor floor;
    float height = 0;
    float sway = 0.14f;  // metres that the tip of a blade of one metre goes aside at most
};
Material as_grass(Material base, const Meadow& meadow);

// A body of air, made of puffs: the corners of each stand in its middle, to be drawn `uv0` metres off it. The thing
// next to it is `uv1.x` metres away, and the tangent leads away from it.
struct Mist {
    RoomFloor floor;
    float height = 0;  // of the floor, above the thing's origin
    float top = 1;     // metres over the floor to where it ends
};
Material as_mist(Material base, const Mist& mist);

// For meshes of facets that know their edges.
Material as_crystal(Material base);

// Glows from within; `breath` is the share of the glow that comes and goes.
Material as_mushroom(Material base, float breath = 0.2f);

// For all of them.
void set_seconds(Material& material, float seconds);
// For mist: where bodies stand in the world, the nearest first. It leaves out what would cut through them.
void set_bodies(Material& material, std::span<const Vec3> feet);
// For pools: 0 in a dark room, 1 in a lit one.
void set_room_light(Material& material, float light);

}  // namespace brenic
