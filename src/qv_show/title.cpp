#include "qv_show/title.hpp"

#include <algorithm>
#include <cmath>

#include "engine/scene/components.hpp"
#include "qv_show/biomes.hpp"

namespace qv_show {

namespace {

using engine::Affine;
using engine::Quat;
using engine::Transform;

// Shows three faces.
constexpr Affine three_quarters{
    {0.74370515f, 0.3569785f, 0.56521595f}, {-0.2842128f, 0.93411267f, -0.21600173f}, {-0.6050833f, 0, 0.7961622f}, {}};

Vec3 ray_through(const Framing& framing, const Transform& camera, float aspect) {
    const float half = std::tan(framing.angle / 2);
    return engine::normalized(
        engine::rotate(camera.rotation, {(2 * framing.across - 1) * half * aspect, (1 - 2 * framing.down) * half, -1}));
}

}  // namespace

void add_cube_light(const engine::ecs::View& view, engine::ecs::Entity root) {
    view.spawn_child(
        root, Transform{{110, 70, 80}},
        engine::scene::Lamp{{.colour = linear({1, 0.96f, 0.9f}), .lumens = 1.8e9f, .range = 400, .radius = 4}});
}

float bounding_radius(const qv_sim::geom::Shape& shape) {
    return std::sqrt(3.0f) * shape.flat_half + shape.edge_radius;
}

Framing opening_framing(float aspect) {
    if (aspect >= 1.2f) return {{0, 1.05f, 5}, {0, 1.62f, 0}, engine::radians(34), 0.68f, 0.29f, 0.55f};
    const float away = 8 / std::min(1.5f * aspect, 1.0f) - 2;
    return {{0, 1.55f, away}, {0, 2.22f, 0}, engine::radians(50), 0.5f, 0.2f, 0.36f};
}

Title title_of(const Framing& framing, float aspect, float cube_radius) {
    const Transform camera = engine::looking_at(framing.eye, framing.target);
    const Vec3 ray = ray_through(framing, camera, aspect);
    const Vec3 cube = framing.eye + ray * (cube_radius / std::tan(framing.fraction * framing.angle / 2));
    const Quat facing = engine::looking_at({}, ray).rotation;  // its +z points to the camera
    const Quat turned = engine::inverse(facing * framing.pose.value_or(engine::rotation_of(three_quarters)));
    const auto round_cube = [&](const Transform& place) {
        return Transform{engine::rotate(turned, place.translation - cube), turned * place.rotation};
    };
    return {round_cube({}), round_cube(camera), framing.angle};
}

}  // namespace qv_show
