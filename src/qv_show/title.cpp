#include "qv_show/title.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show {

namespace {

using engine::Affine;
using engine::Quat;
using engine::Transform;

struct Layout {
    Vec3 eye, target;
    float angle;
    float across, down;  // where the middle of the Cube is seen, as shares of the picture
    float fraction;      // of the angle of view that the Cube fills
};

Layout layout_of(float aspect) {
    if (aspect >= 1.2f) return {{0, 1.05f, 5}, {0, 1.62f, 0}, engine::radians(34), 0.68f, 0.265f, 0.56f};
    const float away = 8 / std::min(1.5f * aspect, 1.0f) - 2;
    return {{0, 1.55f, away}, {0, 2.22f, 0}, engine::radians(50), 0.5f, 0.2f, 0.36f};
}

// Three faces are seen.
constexpr Affine three_quarters{
    {0.74370515f, 0.3569785f, 0.56521595f}, {-0.2842128f, 0.93411267f, -0.21600173f}, {-0.6050833f, 0, 0.7961622f}, {}};

Vec3 ray_through(const Layout& layout, const Transform& camera, float aspect) {
    const float half = std::tan(layout.angle / 2);
    return engine::normalized(
        engine::rotate(camera.rotation, {(2 * layout.across - 1) * half * aspect, (1 - 2 * layout.down) * half, -1}));
}

}  // namespace

float radius_of(const qv_sim::geom::Shape& shape) { return std::sqrt(3.0f) * shape.flat_half + shape.edge_radius; }

Title title_of(float aspect, float cube_radius) {
    const Layout layout = layout_of(aspect);
    const Transform camera = engine::looking_at(layout.eye, layout.target);
    const Vec3 ray = ray_through(layout, camera, aspect);
    const Vec3 cube = layout.eye + ray * (cube_radius / std::tan(layout.fraction * layout.angle / 2));
    const Quat facing = engine::looking_at({}, ray).rotation;  // its +z leads to the camera
    const Quat turned = engine::inverse(facing * engine::rotation_of(three_quarters));
    const auto round_cube = [&](const Transform& place) {
        return Transform{engine::rotate(turned, place.translation - cube), turned * place.rotation};
    };
    return {round_cube({}), round_cube(camera), layout.angle};
}

}  // namespace qv_show
