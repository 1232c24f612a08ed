#include "qv_show/effects/flashes/moment.hpp"

#include <cmath>

#include "qv_base/hash.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/share.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

float Moment::random(std::size_t key) const { return random_share(tick * qv_base::splitmix_step + number * 131 + key); }

Vec3 Moment::direction(std::size_t key) const {
    const float z = 2 * random(2 * key) - 1;
    const float angle = 2 * engine::pi * random(2 * key + 1);
    const float flat = std::sqrt(1 - z * z);
    return {flat * std::cos(angle), flat * std::sin(angle), z};
}

Vec3 Moment::up_at(Vec3 point) const { return qv_sim::geom::up_at(scene.frame.shape, point); }

Vec3 Moment::floor(Vec3 point, const Struck& struck) const {
    return struck.kind == StruckKind::floor ? in_picture(scene.frame, point, up_at(point)) : Vec3{};
}

bool Moment::is_first_person(FighterId fighter) const { return fighters::is_in_first_person(scene, fighter); }

const Body* Moment::seen(FighterId fighter) const {
    const bool shown = scene.opacity[fighter] > 0 && !is_first_person(fighter);
    return shown ? &scene.frame.fighters[fighter] : nullptr;
}

Vec3 Moment::on_body(FighterId fighter, float height) const {
    const auto& motion = scene.sim.fighters[fighter].motion;
    return motion.position + motion.up * height;
}

void carry(const qv_sim::geom::Shape& shape, qv_cube::Move move, Event& event) {
    const auto turn = [&](Vec3& point) {
        if (layer_at(shape, point[move.axis]) == move.layer)
            point = qv_sim::geom::turned(qv_cube::quarter_turn(move), point);
    };
    std::visit(
        [&](auto& happened) {
            if constexpr (requires { happened.point; }) turn(happened.point);
            if constexpr (requires { happened.corner; }) turn(happened.corner);
            if constexpr (requires { happened.from, happened.to; }) {
                turn(happened.from);
                turn(happened.to);
            }
        },
        event);
}

namespace {

// Whatever flies off turns with the layer that it comes from, no matter how far it gets.
Vec3 flown(const Moment& moment, Vec3 from, Vec3 to) {
    return moment.at(from) + in_picture(moment.scene.frame, from, to - from);
}

}  // namespace

void sparks(const Moment& moment, Vec3 point, const Sparks& sparks) {
    const float left = moment.left(sparks.ticks);
    if (left <= 0) return;
    const Vec3 up = moment.up_at(point);
    const float seconds = moment.age / 60;
    const std::size_t count = moment.scene.quality.full_effects ? sparks.count : (sparks.count + 1) / 2;
    for (std::size_t i = 0; i < count; ++i) {
        Vec3 way = moment.direction(i) * (sparks.speed * (0.3f + 0.7f * moment.random(100 + i))) +
                   sparks.towards * (sparks.speed * (0.2f + 0.8f * moment.random(200 + i)));
        if (dot(way, up) < 0) way += up * (-1.6f * dot(way, up));
        const Vec3 now = point + way * seconds - up * (5 * seconds * seconds);
        const Vec3 heading = way - up * (10 * seconds);
        moment.glows.spark(flown(moment, point, now), flown(moment, point, now - heading * 0.03f), sparks.thick,
                           sparks.colour * left);
    }
}

void cloud(const Moment& moment, Vec3 point, std::size_t count, float radius, float ticks) {
    const float left = moment.left(ticks);
    if (left <= 0 || !moment.scene.quality.full_effects) return;
    const qv_sim::arena::Site site{*moment.scene.sim.arena, moment.scene.frame.cube};
    const auto biome = moment.scene.sim.arena->layouts[room_under(site, point)].biome;
    const Vec3 colour = linear(look_of(biome).colour) * 0.12f + Vec3{0.16f, 0.15f, 0.14f};
    const Vec3 up = moment.up_at(point);
    const float grown = 1 - left * left, thick = std::min(0.2f + moment.age / 6, 1.0f);
    for (std::size_t i = 0; i < count; ++i) {
        Vec3 way = moment.direction(300 + i);
        way -= up * dot(way, up);
        // Lighter and darker ones beside each other, or they would merge into a plain disc.
        const float high = moment.random(340 + i), size = 0.6f + 0.6f * moment.random(380 + i);
        const Vec3 at =
            point + way * (radius * (0.3f + 0.9f * grown)) + up * (radius * (0.2f + (0.3f + 0.6f * grown) * high));
        moment.glows.dust(flown(moment, point, at), radius * size * (0.5f + 0.5f * grown), colour * (0.45f + high),
                          0.7f * thick * left);
    }
}

}  // namespace qv_show::effects
