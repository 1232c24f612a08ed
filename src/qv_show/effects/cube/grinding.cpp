#include "qv_show/effects/cube/grinding.hpp"

#include <cmath>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

constexpr Vec3 hot = spark_orange * 1.8f;

// Calls `visit(number, place)` every `step` metres along the cuts beside a layer, up to `reach` metres from the eye.
// Walls stand on most of a cut, so each place lies in front of them, on the eye's side.
template <class Visit>
void along_cuts(const Scene& scene, const qv_cube::Move& move, float step, float reach, Visit visit) {
    constexpr float beside = 0.45f;
    const auto& shape = scene.frame.shape;
    const Vec3 eye = scene.eye.place.translation;
    const float half = shape.flat_half + shape.edge_radius;
    const std::size_t axis = move.axis;
    std::size_t number = 0;
    for (const int border : {move.layer + 0, move.layer + 1}) {
        if (border == 0 || border == shape.size) continue;
        const float offset = cut(shape, border), side = eye[axis] < offset ? -beside : beside;
        for (const std::size_t across : {(axis + 1) % 3, (axis + 2) % 3})
            for (const float face : {-half, half})
                for (float at = step / 2 - half; at < half; at += step) {
                    ++number;
                    Vec3 place;
                    place[axis] = offset + side;
                    place[across] = face;
                    place[3 - axis - across] = at;
                    place = nearest_floor(shape, place).point;
                    if (distance(in_picture(scene.frame, place), eye) < reach) visit(number, place);
                }
    }
}

// Never thinner than a pixel or two.
float thickness(const Scene& scene, Vec3 place) {
    return visible_radius(scene, in_picture(scene.frame, place), 0.026f);
}

}  // namespace

void add_grinding(const Scene& scene, Glows& glows) {
    if (!scene.frame.turning || scene.eye.outside > 0) return;
    constexpr float lives = 30;
    const Turning& turning = *scene.frame.turning;
    const float time = scene.frame.now();
    const float force = std::min(8 * turning.done * (1 - turning.done), 1.0f);
    along_cuts(scene, turning.move, 1.1f, 30, [&](std::size_t number, Vec3 place) {
        // Each place throws sparks again and again, at a pace of its own.
        const float pace = 34 + static_cast<float>(number * 37 % 23);
        const float since = std::fmod(time + static_cast<float>(number * 53 % 97), pace);
        if (since >= lives * force) return;
        const auto birth = static_cast<Tick>(std::max(time - since, 0.0f));
        // Most rain from the tops of the walls, the others fly over the floor.
        if (number % 3 != 0) place += up_at(scene.frame.shape, place) * scene.sim.config->arena.wall_height;
        sparks({scene, glows, birth, number, since}, place,
               {.count = 8, .speed = 8, .ticks = lives, .colour = hot, .thick = thickness(scene, place)});
    });
}

void show_layer_jolt(const Moment& moment, const qv_cube::Move& move) {
    constexpr float dust = 50, flying = 26;
    if (moment.age >= dust || moment.scene.eye.outside > 0) return;
    along_cuts(moment.scene, move, 2.2f, 26, [&](std::size_t number, Vec3 place) {
        const Moment here{moment.scene, moment.glows, moment.tick, number, moment.age};
        cloud(here, place, 2, 0.75f, dust);
        if (moment.age < flying)
            sparks(here, place,
                   {.count = 9, .speed = 9, .ticks = flying, .colour = hot, .thick = thickness(here.scene, place)});
    });
}

}  // namespace qv_show::effects
