#pragma once

#include <span>

#include "brenic/material.hpp"

// Surfaces drawn by the game's own shader stages. They are animated by the match's time, so that the same moment always
// looks the same.
namespace brenic {

using engine::Vec2;
using engine::asset::Image;

// The floor of a room, in the frame of the thing that lies on it.
struct RoomFloor {
    Vec3 up{0, 1, 0}, u{1, 0, 0}, v{0, 0, 1};
};

// Water or lava. `shore` covers the floor and holds how far inside the pool each point is: from -0.5 m, black, to 4 m.
struct Pool {
    bool lava = false;
    RoomFloor floor;
    float side = 20;  // of the floor, in metres
    Vec2 origin;      // of the thing, on the floor
    Handle<Image> shore;
};
Material as_pool(Material base, const Pool& pool);

// Blades of grass that bend in the wind, rooted `height` metres above the thing's origin.
struct Meadow {
    RoomFloor floor;
    float height = 0;
    float sway = 0.14f;  // how far the tip of a one-metre blade sways at most, in metres
};
Material as_grass(Material base, const Meadow& meadow);

// Mist made of puffs. All corners of a puff are at its centre, and the shader moves each `uv0` metres away from it.
// `uv1.x` is the distance to the nearest thing in metres, and the tangent points away from that.
struct Mist {
    RoomFloor floor;
    float height = 0;  // of the floor, above the thing's origin
    float top = 1;     // where it ends, in metres above the floor
};
Material as_mist(Material base, const Mist& mist);

// For faceted meshes that hold the distances to their edges; see crystal.frag.
Material as_crystal(Material base);

// Glows from within; `breath` is the share of the glow that pulsates.
Material as_mushroom(Material base, float breath = 0.2f);

// The match's time, for all of these.
void set_seconds(Material& material, float seconds);
// For mist: where fighters stand in the world, the nearest first. Puffs that would cut through them are left out.
void set_bodies(Material& material, std::span<const Vec3> feet);
// For pools: 0 in a dark room, 1 in a lit one.
void set_room_light(Material& material, float light);

}  // namespace brenic
