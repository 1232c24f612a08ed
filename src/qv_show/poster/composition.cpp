#include "qv_show/poster/composition.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/sky/pattern.hpp"
#include "qv_show/sky/sky.hpp"

namespace qv_show::poster {

namespace {

const Composition& wide() {
    static const Composition all{.aspect = 16 / 9.0f,
                                 .cube = {{0, 0.85f, 7}, {0, 1.2f, 0}, engine::radians(30), 0.5f, 0.268f, 0.51f},
                                 .hole = {0.5f, 0.255f},
                                 .hole_size = 0.8f,
                                 .title = {0.5f, 0.845f},
                                 .title_width = 0.56f,
                                 .slogan_down = 0.952f,
                                 .cast = {{Race::Humans, {0, 0.2f, 1.1f}, 38},
                                          {Race::Reptilians, {-1.0f, 0, 0.55f}, -4, true},
                                          {Race::Robots, {-2.45f, 0.3f, -0.5f}, 4, true},
                                          {Race::Geodes, {1.05f, 0, 0.6f}, 0},
                                          {Race::Mycelians, {2.3f, 0.3f, -0.5f}, 16, true},
                                          {Race::Selenites, {-1.85f, 0.6f, -1.6f}, -10}}};
    return all;
}

// The Cube above, the fighters on the steps below.
const Composition& tall() {
    static const Composition all{.aspect = 2 / 3.0f,
                                 .cube = {{0, 1.3f, 8.5f}, {0, 2.15f, 0}, engine::radians(42), 0.5f, 0.22f, 0.37f},
                                 .hole = {0.5f, 0.22f},
                                 .hole_size = 0.55f,
                                 .title = {0.5f, 0.88f},
                                 .title_width = 0.9f,
                                 .slogan_down = 0.945f,
                                 .step = 0.55f,
                                 .cast = {{Race::Humans, {0, 0.25f, 1.2f}, 38},
                                          {Race::Reptilians, {-1.2f, 0, 0.5f}, 12},
                                          {Race::Geodes, {1.2f, 0, 0.5f}, 0},
                                          {Race::Robots, {-1.5f, 1.1f, -2.2f}, -6, true},
                                          {Race::Mycelians, {1.45f, 1.1f, -2.2f}, 12, true},
                                          {Race::Selenites, {0.05f, 1.1f, -2.2f}, -8}}};
    return all;
}

// One fighter, fully visible with his weapon at any aspect ratio. The Cube is far outside the picture.
Composition solo_composition(const Cover& cover, float aspect) {
    constexpr float away = 6.5f, half_height = 1.22f, half_width = 0.72f, turned = 30;
    const float half = std::max(half_height, half_width / aspect) / away;
    return {.aspect = aspect,
            .cube = {{0, 1.0f, away}, {0, 1.06f, 0}, 2 * std::atan(half), 4, 0.5f, 0.1f},
            .hole = {0.5f, 0.34f},
            .hole_size = 0.62f,
            .step = 0,
            .cast = {{*cover.hero, {}, cover.faces_left ? -turned : turned}}};
}

}  // namespace

Composition composition_of(const Cover& cover, float aspect) {
    if (cover.hero) return solo_composition(cover, aspect);
    Composition all = aspect >= 1.2f ? wide() : tall();
    const float half = std::tan(all.cube.angle / 2) * std::max(all.aspect / aspect, 1.0f);
    all.cube.angle = 2 * std::atan(half);
    return all;
}

// The Cube shows its blue and its red side and, on top, the yellow one, whose layer turns.
Title place_of(const Composition& composition, float aspect, float cube_radius) {
    Framing framing = composition.cube;
    framing.pose = engine::about_axis({0, 0, 1}, engine::radians(6)) *
                   engine::about_axis({1, 0, 0}, engine::radians(30)) *
                   engine::about_axis({0, 1, 0}, engine::radians(-42)) * engine::about_axis({1, 0, 0}, engine::pi);
    return title_of(framing, aspect, cube_radius);
}

Vec3 ray(const Title& place, float aspect, Spot spot) {
    const float half = std::tan(place.angle / 2);
    return engine::normalized(
        engine::rotate(place.camera.rotation, {(2 * spot.across - 1) * half * aspect, (1 - 2 * spot.down) * half, -1}));
}

Eye eye_of(const Cover& cover, float aspect, float cube_radius) {
    const Title place = place_of(composition_of(cover, aspect), aspect, cube_radius);
    return {.place = place.camera, .angle = place.angle, .mode = CameraMode::orbit, .outside = 1};
}

Turning turning_of() { return {.move = {.axis = 1, .layer = 0}, .done = 0.5f}; }

sky::Pattern sky_of(const Cover& cover, float aspect) {
    const Composition composition = composition_of(cover, aspect);
    const Title place = place_of(composition, aspect, 1);
    sky::Pattern pattern = sky::pattern_of(sky::seed_of_match(cover_seed));
    sky::BlackHole& hole = pattern.hole;
    hole.towards = ray(place, aspect, composition.hole);
    hole.radius = composition.hole_size * composition.cube.angle;
    // Its disc has the same angle in the picture, however the camera is turned.
    const sky::Tangents t = sky::tangents_of(hole.towards);
    const Vec3 up = engine::rotate(place.camera.rotation, {0, 1, 0});
    hole.tilt = engine::radians(-9) - std::atan2(dot(up, t.right), dot(up, t.up));
    return pattern;
}

}  // namespace qv_show::poster
