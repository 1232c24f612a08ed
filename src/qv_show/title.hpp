#pragma once

#include <optional>

#include "engine/ecs/view.hpp"
#include "engine/math.hpp"
#include "qv_sim/geom/shape.hpp"

namespace qv_show {

using engine::Vec3;

// The title screen: a hero on a stage, and the Cube far behind it. The Cube is a match and stays in the middle of the
// world, so the stage and the camera are placed around it.
struct Title {
    engine::Transform stage;  // its floor is y = 0, the hero stands in its middle and looks along +z
    engine::Transform camera;
    float angle = 0;  // of view, vertical, radians
};

// A camera on the stage.
struct Framing {
    Vec3 eye, target;
    float angle = 0;
    float across = 0.5f, down = 0.5f;  // where the middle of the Cube is seen, as shares of the picture
    float fraction = 0.5f;             // of the angle of view that the Cube fills
    std::optional<engine::Quat> pose;  // of the Cube, as seen along -z; none: three faces are visible
};
Title title_of(const Framing& framing, float aspect, float cube_radius);
// The view with which the game opens. `aspect`: width to height of the picture.
Framing opening_framing(float aspect);

// A distant lamp that lights three faces.
void add_cube_light(const engine::ecs::View& view, engine::ecs::Entity root);

// The radius of the Cube's bounding sphere.
float bounding_radius(const qv_sim::geom::Shape& shape);

}  // namespace qv_show
