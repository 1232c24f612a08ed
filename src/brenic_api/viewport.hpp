#pragma once

#include <optional>

#include "engine/math.hpp"

namespace brenic_api {

// What is needed to project a point of the world onto the screen.
struct ViewportCamera {
    engine::Affine place;
    engine::Mat4 clip_from_view;
    engine::Vec2 origin, size;  // of the viewport, in the units of the answer
};

// From the viewport's top left corner; none behind the camera or nearer than its near plane.
std::optional<engine::Vec2> world_to_viewport(const ViewportCamera& camera, engine::Vec3 point);

}  // namespace brenic_api
