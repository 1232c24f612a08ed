#include "qv_show/effects/powers/shields.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/fighters/doubles.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

// Decoys that fool the viewer: they hold up a shield when their fighters do.
std::vector<fighters::BodyDouble> decoys_of(const Scene& scene) {
    if (scene.sim.biomes->decoys.empty()) return {};
    auto doubles = fighters::doubles_of(scene);
    std::erase_if(doubles, [](const auto& one) { return one.key.kind != fighters::DoubleKind::decoy; });
    return doubles;
}

// The pane of light that a fighter holds in front of him.
void raise_shield(const Scene& scene, const Fighter& fighter, const Body& body, float opacity, Glows& glows) {
    if (fighter.shield.phase == ShieldPhase::closed || !fighter.is_standing() || opacity <= 0) return;
    const auto& config = scene.sim.config->fighter.shield;
    const auto whole = static_cast<float>(fighter.shield.phase == ShieldPhase::closing ? config.close_time.count
                                                                                       : config.open_time.count);
    const float left = whole > 0 ? static_cast<float>(fighter.shield.left) / whole : 0;
    const float open = fighter.shield.phase == ShieldPhase::open      ? 1
                       : fighter.shield.phase == ShieldPhase::opening ? 1 - left
                                                                      : left;
    const Vec3 facing =
        engine::normalized(in_picture(scene.frame, fighter.motion.position, qv_sim::game::shield_facing(fighter)));
    const Vec3 middle = body.feet + body.up * (config.height / 2) + facing * config.distance;
    const Vec3 side = engine::normalized(cross(facing, body.up)) * (config.width / 2 * open);
    const Vec3 top = body.up * (config.height / 2 * open);
    // The player has to see through his own shield.
    const bool own = fighters::is_in_first_person(scene, fighter.number);
    const float light = opacity * (own ? 0.3f : 1);
    const std::size_t first = glows.all.size();
    glows.pane(middle, facing, body.up, {length(side), length(top)}, shield_blue * (2.4f * light));
    const Vec3 corners[] = {middle - side - top, middle + side - top, middle + side + top, middle - side + top};
    for (std::size_t i = 0; i < 4; ++i)
        glows.bar(corners[i], corners[(i + 1) % 4], own ? 0.004f : 0.014f, Vec3{0.9f, 2.6f, 4.4f} * light);
    // A line of light runs down it again and again.
    const float way = std::fmod(static_cast<float>(scene.frame.tick) / 70, 1.0f);
    const Vec3 across = middle + top * (1 - 2 * way);
    glows.bar(across - side, across + side, own ? 0.003f : 0.01f, shield_blue * (6 * light * (1 - way)));
    if (own) glows.hold(first);
}

}  // namespace

void show_shields(const Scene& scene, Glows& glows) {
    for (const Fighter& fighter : scene.sim.fighters)
        raise_shield(scene, fighter, scene.frame.fighters[fighter.number], scene.opacity[fighter.number], glows);
    for (const fighters::BodyDouble& decoy : decoys_of(scene))
        raise_shield(scene, decoy.as, decoy.body, decoy.opacity, glows);
}

void stopped(const Moment& moment, const ShieldStopped& stop) {
    const float left = moment.left(16);
    if (left <= 0 || moment.scene.opacity[stop.fighter] <= 0) return;
    const bool own = moment.is_first_person(stop.fighter);
    const float near = own ? 0.45f : 1;  // the owner of the shield must still be able to aim
    const std::size_t first = moment.glows.all.size();
    const auto shine = [&](Vec3 at, Vec3 facing) {
        for (const float size : {0.15f, 0.4f, 0.7f})
            moment.glows.hoop(at, facing, near * size * (1.3f - left), shield_blue * (9 * left * left));
        moment.glows.haze(at, near * 0.5f, shield_blue * (near * 7 * left * left));
    };
    shine(moment.at(stop.point), moment.scene.frame.fighters[stop.fighter].facing);
    if (own) moment.glows.hold(first);
    sparks(moment, stop.point, {.count = 8, .speed = 3, .ticks = 16, .colour = shield_blue * 8});
    for (const fighters::BodyDouble& decoy : decoys_of(moment.scene)) {
        if (decoy.as.number != stop.fighter) continue;
        const Vec3 place = moment.scene.sim.fighters[stop.fighter].motion.position, off = stop.point - place;
        const Vec3 up = decoy.as.motion.up, opposite = up * (2 * dot(off, up)) - off;
        shine(decoy.body.feet + in_picture(moment.scene.frame, place, opposite), decoy.body.facing);
    }
}

}  // namespace qv_show::effects
