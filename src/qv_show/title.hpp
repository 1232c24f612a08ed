#pragma once

#include "engine/math.hpp"
#include "qv_sim/geom/shape.hpp"

namespace qv_show {

using engine::Vec3;

// The title: a hero on a stage, and the Cube far behind it. The Cube is a match and stands in the middle of the world,
// so the stage and the camera are placed round it.
struct Title {
    engine::Transform stage;  // its floor is y = 0, the hero stands in its middle and looks along +z
    engine::Transform camera;
    float angle = 0;  // of view, vertical, radians
};

// `aspect`: of the picture, width to height.
Title title_of(float aspect, float cube_radius);

// Of the ball that holds the whole Cube.
float radius_of(const qv_sim::geom::Shape& shape);

}  // namespace qv_show
