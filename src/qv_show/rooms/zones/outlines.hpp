#pragma once

#include <vector>

#include "engine/math.hpp"
#include "qv_sim/geom/footprint.hpp"

// Convex shapes on the floor of a room, and what is left of them where they are cut.
namespace qv_show::rooms {

using Outline = std::vector<engine::Vec2>;  // counter-clockwise

// Positive if `point` lies to the left of the line between the others.
float side_of(engine::Vec2 from, engine::Vec2 to, engine::Vec2 point);
bool inside(const Outline& outline, engine::Vec2 point, float slack = -1e-4f);
float area_of(const Outline& outline);
qv_sim::geom::Rect box_of(const Outline& outline);

// The outline of a shape, clipped to a room with sides of `side` metres. `corners`: of a disc.
Outline outline_of(const qv_sim::geom::Footprint& shape, float side, int corners = 48);
// The part that lies less than `far` metres from a point, measured along `way`.
Outline clip_beyond(const Outline& outline, engine::Vec2 from, engine::Vec2 way, float far);
// The parts of a shape that another one doesn't cover.
std::vector<Outline> subtract(Outline shape, const Outline& other);

}  // namespace qv_show::rooms
