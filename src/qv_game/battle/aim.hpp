#pragma once

#include <optional>

#include "qv_game/input/intent.hpp"
#include "qv_show/scene.hpp"

// Where the crosshair points, and what a fighter has to do to hit there.
namespace qv_game {

using namespace qv_show;

struct Aim {
    Vec3 eyes, look;              // in the match, whose Cube may have turned further than the picture's
    Vec3 point;                   // in the picture: what the crosshair is on
    std::optional<Vec3> stopped;  // in the picture: a shot ends here, before it gets to the point
};
Aim aim(const Sim& sim, const TapeFrame& shown, const Eye& eye, FighterId fighter, Vec3 view);

// Converts a direction in the picture, at a point of the match, to what it is in the match's next tick.
Vec3 in_match(const TapeFrame& shown, Vec3 point, Vec3 direction);

// Turns a view along with its fighter while a turning layer carries him, or as he crosses an edge of the Cube.
// `turning` and `old` are from the previous frame.
Vec3 carried(const std::optional<Turning>& turning, const Body& old, const TapeFrame& now, FighterId fighter,
             Vec3 view);

// Converts a movement wish that is relative to the direction `from` to one relative to `to`.
Vec2 turned_wish(Vec2 wish, Vec3 up, Vec3 from, Vec3 to);

}  // namespace qv_game
