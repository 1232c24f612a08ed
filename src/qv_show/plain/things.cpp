#include "qv_show/plain/things.hpp"

#include "engine/scene/components.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::plain {

namespace {

using engine::Vec4;
using engine::render::Line;

constexpr Vec4 fire{1, 0.8f, 0.4f, 1}, beam{0.5f, 0.8f, 1, 1}, blast{1, 0.4f, 0.1f, 1}, white{1, 1, 1, 1};
constexpr Vec4 medkit{0.3f, 1, 0.3f, 1}, weapon{1, 1, 0.3f, 1};

void cross_at(std::vector<Line>& lines, Vec3 point, float size, Vec4 colour) {
    for (std::size_t axis = 0; axis < 3; ++axis) {
        Vec3 arm;
        arm[axis] = size;
        lines.push_back({point - arm, point + arm, colour, 2});
    }
}

void show_crosshair(std::vector<Line>& lines, const Eye& eye) {
    if (eye.outside > 0) return;
    const auto at = [&](float x, float y) {
        return eye.place.translation + engine::rotate(eye.place.rotation, {x, y, -1});
    };
    for (const float side : {-1.0f, 1.0f}) {
        lines.push_back({at(side * 0.005f, 0), at(side * 0.014f, 0), white, 2});
        lines.push_back({at(0, side * 0.005f), at(0, side * 0.014f), white, 2});
    }
}

}  // namespace

void show_things(const engine::ecs::View& view, const Scene& scene) {
    auto& lines = view.write<engine::scene::Lines>()->edit().all;
    const Sim& sim = scene.sim;
    const auto point = [&](Vec3 p) { return in_picture(scene.frame, p); };
    for (const Bullet& bullet : sim.bullets) {
        const Vec3 head = bullet.position - bullet.direction * (bullet.speed * scene.frame.gap / 60);
        lines.push_back({point(head), point(head - bullet.direction * 0.8f), fire, 2});
    }
    for (const Grenade& grenade : sim.flying)
        cross_at(lines, point(grenade.position - grenade.velocity * (scene.frame.gap / 60)), 0.1f, blast);
    for (const Grenade& grenade : sim.lying) cross_at(lines, point(grenade.position), 0.1f, blast);
    for (const Item& item : sim.items)
        cross_at(lines, point(item.point), 0.25f, item.kind == qv_sim::config::ItemKind::Medkit ? medkit : weapon);
    for (const Happened& happened : scene.events) {
        if (const auto* shot = std::get_if<Beam>(&happened.event))
            lines.push_back({point(shot->from), point(shot->to), beam, 3});
        if (const auto* end = std::get_if<BulletEnd>(&happened.event)) cross_at(lines, point(end->point), 0.15f, fire);
        if (const auto* end = std::get_if<GrenadeExploded>(&happened.event))
            cross_at(lines, point(end->point), 4, blast);
    }
    show_crosshair(lines, scene.eye);
}

}  // namespace qv_show::plain
