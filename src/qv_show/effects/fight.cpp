#include "qv_show/effects/fight.hpp"

#include <algorithm>
#include <cmath>

#include "engine/scene/components.hpp"
#include "qv_show/effects/bodies.hpp"
#include "qv_show/effects/cores.hpp"
#include "qv_show/effects/eraser.hpp"
#include "qv_show/effects/field.hpp"
#include "qv_show/effects/goal.hpp"
#include "qv_show/effects/grenades.hpp"
#include "qv_show/effects/grinding.hpp"
#include "qv_show/effects/growths.hpp"
#include "qv_show/effects/guardians.hpp"
#include "qv_show/effects/harm.hpp"
#include "qv_show/effects/items.hpp"
#include "qv_show/effects/lasting.hpp"
#include "qv_show/effects/moment.hpp"
#include "qv_show/effects/motes.hpp"
#include "qv_show/effects/powers.hpp"
#include "qv_show/effects/scars.hpp"
#include "qv_show/effects/shots.hpp"
#include "qv_show/effects/ultimates.hpp"
#include "qv_show/fighters/arms.hpp"
#include "qv_show/fighters/doubles.hpp"
#include "qv_show/fighters/figure.hpp"
#include "qv_show/happened.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::ecs::View;

constexpr Tick longest = 60;  // ticks that an effect lives
constexpr Vec3 heal_green{0.5f, 3, 0.8f}, respawn_white{1.6f, 1.8f, 2.4f}, tile_violet{1.5f, 0.8f, 3};

struct Past : Happened {
    std::optional<Vec3> muzzle;  // that a beam has left, as the eye saw it then
};
struct Recent {
    std::vector<Past> all;
    Lasting lasting;
};

// Its light leaves the body of who dies.
void perish(const Moment& moment, FighterId fighter) {
    const Body& body = moment.scene.frame.fighters[fighter];
    const float left = moment.left(45);
    const float outside = fighters::seen_from_outside(moment.scene, fighter);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0 || outside <= 0) return;
    const Vec3 light = (home_light(moment.scene, fighter) * 3 + Vec3{1, 1, 1}) * outside;
    const Vec3 chest = body.feet + body.up * 1.2f;
    if (const float flashes = moment.left(10); flashes > 0)
        moment.glows.haze(chest, 1.1f * (1.2f - flashes), light * flashes);
    moment.glows.hoop(body.feet + body.up * 0.08f, body.up, 0.4f + 1.5f * (1 - left * left), light * (left * left));
    for (std::size_t i = 0; i < 14; ++i) {  // rises and goes out
        const float up = (1 - left) * (1.2f + 1.6f * moment.drawn(80 + i));
        const Vec3 at = chest + moment.direction(i) * (0.35f + 0.5f * (1 - left)) + body.up * up;
        moment.glows.spike(at, at + body.up * (0.1f + 0.12f * left), 0.022f, light * left);
    }
}

// A pillar of light sets down who comes back from the dead.
void arrive(const Moment& moment, FighterId fighter) {
    const Body& body = moment.scene.frame.fighters[fighter];
    const float left = moment.left(40);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0) return;
    moment.glows.flares.push_back({body.feet + body.up * 2.6f, {0.8f, 0.88f, 1}, 3e5f * left * left, 6});
    if (moment.from_own_eyes(fighter)) return;
    const Vec3 light = home_light(moment.scene, fighter) + respawn_white * 0.5f;
    for (float height = 0.2f; height < 4; height += 0.55f)  // it goes out from below
        moment.glows.haze(body.feet + body.up * height, 0.85f,
                          light * (0.3f * left * std::min(4 * left / (1 + height), 1.0f) * (1 - height / 4)));
    for (std::size_t i = 0; i < 18; ++i) {
        const float angle = 2 * engine::pi * moment.drawn(i), out = 0.3f + 0.35f * moment.drawn(40 + i);
        const Vec3 side = engine::normalized(cross(body.facing, body.up)), ahead = cross(body.up, side);
        const float up = 0.1f + (0.6f + 2.2f * moment.drawn(80 + i)) * (1 - left * left);
        const Vec3 at = body.feet + (side * std::cos(angle) + ahead * std::sin(angle)) * out + body.up * up;
        moment.glows.spark(at, at - body.up * (0.06f + 0.3f * left), 0.022f, light * (2 * left));
    }
}

void mend(const Moment& moment, const Healed& healed) {
    const float left = moment.left(36);
    const bool seen = healed.source == HealSource::medkit || healed.source == HealSource::drain;
    if (!seen || left <= 0 || moment.scene.opacity[healed.fighter] <= 0) return;
    const Body& body = moment.scene.frame.fighters[healed.fighter];
    const Vec3 middle = body.feet + body.up * (0.3f + 1.6f * (1 - left));
    for (std::size_t i = 0; i < 10; ++i)
        glimmer(moment.glows, middle + moment.direction(i) * 0.5f, body.up, moment.from_own_eyes(healed.fighter),
                heal_green * (2 * left));
}

// The way of a blade through the air, in its own light. From its own eyes one sees a blade too near for that.
void slash(const Moment& moment, FighterId fighter) {
    constexpr float ticks = 14;
    const float left = moment.left(ticks);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0 || moment.from_own_eyes(fighter)) return;
    const Body& body = moment.scene.frame.fighters[fighter];
    constexpr float begun = 3;  // of its way, when it lands
    moment.glows.arc({body.feet, fighters::standing(body.up, body.facing)}, moment.age + begun,
                     fighters::saber_lights[fighters::saber_light(moment.scene, fighter)] * (5 * left * left));
}

void ripple(const Moment& moment, Vec3 point, Vec3 colour) {
    const float left = moment.left(24);
    if (left <= 0) return;
    const Vec3 up = qv_sim::geom::up_at(moment.scene.frame.shape, point);
    const Vec3 above = in_picture(moment.scene.frame, point, up);
    // As slim as a body: a wall beside it would cut off part of a broad one.
    for (const float height : {0.35f, 0.9f, 1.45f})
        moment.glows.haze(moment.at(point + up * height), 0.6f, colour * (0.6f * left));
    for (const float height : {0.1f, 0.9f, 1.7f})
        moment.glows.hoop(moment.at(point + up * height), above, 0.3f + 0.9f * (1 - left), colour * left);
}

// Second selves that fool the viewer: what their fighters hold up, they hold up too.
std::vector<fighters::Double> decoys_of(const Scene& scene) {
    if (scene.sim.biomes->decoys.empty()) return {};
    auto doubles = fighters::doubles_of(scene);
    std::erase_if(doubles, [](const auto& one) { return one.key.kind != fighters::DoubleKind::decoy; });
    return doubles;
}

// Where something was stopped, rings run out over the cells.
void stopped(const Moment& moment, const ShieldStopped& stop) {
    const float left = moment.left(16);
    if (left <= 0 || moment.scene.opacity[stop.fighter] <= 0) return;
    const bool own = moment.from_own_eyes(stop.fighter);
    const float near = own ? 0.45f : 1;  // whose shield it is has to go on aiming
    const std::size_t first = moment.glows.all.size();
    const auto shine = [&](Vec3 at, Vec3 facing) {
        for (const float size : {0.15f, 0.4f, 0.7f})
            moment.glows.hoop(at, facing, near * size * (1.3f - left), shield_blue * (9 * left * left));
        moment.glows.haze(at, near * 0.5f, shield_blue * (near * 7 * left * left));
    };
    shine(moment.at(stop.point), moment.scene.frame.fighters[stop.fighter].facing);
    if (own) moment.glows.hold(first);
    sparks(moment, stop.point, {.count = 8, .speed = 3, .ticks = 16, .colour = shield_blue * 8});
    for (const fighters::Double& decoy : decoys_of(moment.scene)) {
        if (decoy.as.number != stop.fighter) continue;
        const Vec3 place = moment.scene.sim.fighters[stop.fighter].motion.position, off = stop.point - place;
        const Vec3 up = decoy.as.motion.up, opposite = up * (2 * dot(off, up)) - off;
        shine(decoy.body.feet + in_picture(moment.scene.frame, place, opposite), decoy.body.facing);
    }
}

// Of all that others do, a map tells only what bursts.
bool is_on_map(const Scene& scene, const Event& event) {
    return std::visit(
        [&]<class Kind>(const Kind& it) {
            if constexpr (std::same_as<Kind, GrenadeExploded>)
                return true;
            else if constexpr (requires { it.fighter; })
                return it.fighter == scene.player;
            else if constexpr (requires { it.owner; })
                return it.owner == scene.player;
            else
                return true;
        },
        event);
}

void show(const Moment& moment, const Muzzles& muzzles, const Past& past) {
    const Event& event = past.event;
    if (const auto* shot = std::get_if<Shot>(&event)) flash(moment, muzzles, *shot);
    if (const auto* end = std::get_if<BulletEnd>(&event)) impact(moment, *end);
    if (const auto* ray = std::get_if<Beam>(&event)) trace(moment, past.muzzle, *ray);
    if (const auto* shot = std::get_if<HelperShot>(&event))
        line(moment, moment.at(shot->from), moment.at(shot->to), fire * 0.5f, moment.left(8));
    if (const auto* end = std::get_if<GrenadeExploded>(&event)) blast(moment, end->point);
    if (const auto* stop = std::get_if<ShieldStopped>(&event)) stopped(moment, *stop);
    if (const auto* wall = std::get_if<Ricochet>(&event))
        sparks(moment, wall->point, {.count = 8, .speed = 4, .ticks = 16, .colour = beam_blue});
    if (const auto* start = std::get_if<UltimateStarted>(&event)) burst(moment, start->fighter);
    if (const auto* healed = std::get_if<Healed>(&event)) mend(moment, *healed);
    if (const auto* died = std::get_if<Died>(&event)) perish(moment, died->fighter);
    if (const auto* swing = std::get_if<Swing>(&event)) slash(moment, swing->fighter);
    if (const auto* jump = std::get_if<Jumped>(&event))
        for (const Vec3 end : {jump->from, jump->to}) ripple(moment, end, tile_violet);
    if (const auto* passed = std::get_if<WallPassed>(&event))
        for (const Vec3 end : {passed->from, passed->to}) ripple(moment, end, respawn_white);
    show_harm(moment, event);
    if (const auto* turns = std::get_if<TwistTurning>(&event)) jolt(moment, turns->move);
    if (const auto* done = std::get_if<TwistDone>(&event)) jolt(moment, done->move);
    if (const auto* come = std::get_if<Respawned>(&event)) arrive(moment, come->fighter);
}

// The pane of light that some hold before them.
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
    // Who looks through his own has to see what comes.
    const bool own = fighters::seen_from_own_eyes(scene, fighter.number);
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

void show_shields(const Scene& scene, Glows& glows) {
    for (const Fighter& fighter : scene.sim.fighters)
        raise_shield(scene, fighter, scene.frame.fighters[fighter.number], scene.opacity[fighter.number], glows);
    for (const fighters::Double& decoy : decoys_of(scene))
        raise_shield(scene, decoy.as, decoy.body, decoy.opacity, glows);
}

// A beam is seen longer than its weapon points there: it stays where that was.
void leave_muzzles(const Scene& scene, const Muzzles& muzzles, std::vector<Past>& recent) {
    for (Past& past : recent) {
        auto* beam = std::get_if<Beam>(&past.event);
        if (beam == nullptr || past.muzzle || beam->fighter >= muzzles.size() || !muzzles[beam->fighter]) continue;
        leave_muzzle(scene, muzzles[beam->fighter]->at, *beam);
        past.muzzle = inverse(scene.eye.place.affine()).point(muzzles[beam->fighter]->at);
    }
}

}  // namespace

void show_fight(const View& view, const Scene& scene) {
    auto found = view.write<Recent>(scene.root);
    Recent first;
    auto& [recent, lasting] = found ? found->unmarked() : first;
    const auto* points = view.get<fighters::HandPoints>(scene.root);
    const Muzzles muzzles = points != nullptr ? Muzzles(points->all) : Muzzles();
    for (const Happened& happened : scene.events) {
        if (const auto* done = std::get_if<TwistDone>(&happened.event))
            for (Past& past : recent) carry(scene.frame.shape, done->move, past.event);
        if (happened.tick + longest > scene.frame.tick) recent.push_back({happened});
    }
    leave_muzzles(scene, muzzles, recent);
    std::erase_if(recent, [&](const Happened& happened) { return happened.tick + longest <= scene.frame.tick; });

    show_growths(view, scene);
    Glows& glows = glows_of(view);
    add_motes(view, scene, glows);
    add_grinding(scene, glows);
    add_powers(scene, glows, lasting);
    add_ultimates(scene, glows, lasting);
    add_eraser(scene, glows, lasting);
    add_goal(scene, glows);
    add_field(scene, glows);
    add_cores(scene, glows);
    add_bodies(scene, points, glows, lasting);
    lasting.fade(scene, glows);
    add_throw_line(view, scene, glows);
    add_guardians(scene, points, glows);
    add_scars(view, scene, glows);
    if (points != nullptr)
        for (const auto& [number, died, body] : points->fallen)
            collapse({scene, glows, died, number.value, std::max(scene.frame.now() - static_cast<float>(died), 0.0f)},
                     body);
    std::size_t first_of_tick = 0;
    for (std::size_t i = 0; i < recent.size(); ++i) {
        if (recent[i].tick != recent[first_of_tick].tick) first_of_tick = i;
        if (shows_map(scene) && !is_on_map(scene, recent[i].event)) continue;
        const float age = scene.frame.now() - static_cast<float>(recent[i].tick);
        const Moment moment{scene, glows, recent[i].tick, i - first_of_tick, std::max(age, 0.0f)};
        show(moment, muzzles, recent[i]);
        if (const auto* ray = std::get_if<GuardianBeam>(&recent[i].event)) black_beam(moment, points, *ray);
    }
    show_bullets(scene, muzzles, glows);
    show_shields(scene, glows);
    show_grenades(view, scene, glows);
    if (!found) view.put(scene.root, std::move(first));
}

}  // namespace qv_show::effects
