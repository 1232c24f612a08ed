#include "qv_show/effects/events.hpp"

#include "qv_show/effects/cube/grinding.hpp"
#include "qv_show/effects/flashes/comings.hpp"
#include "qv_show/effects/flashes/harm.hpp"
#include "qv_show/effects/flashes/shots.hpp"
#include "qv_show/effects/grenades.hpp"
#include "qv_show/effects/powers/guardians.hpp"
#include "qv_show/effects/powers/shields.hpp"
#include "qv_show/effects/powers/ultimates.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_show::effects {

void show_event(const Moment& moment, const Event& event, const fighters::HandPoints* hands,
                const std::optional<Vec3>& muzzle) {
    // ---- Shots
    if (const auto* shot = std::get_if<Shot>(&event)) flash(moment, muzzles_of(hands), *shot);
    if (const auto* end = std::get_if<BulletEnd>(&event)) impact(moment, *end);
    if (const auto* ray = std::get_if<Beam>(&event)) trace(moment, muzzle, *ray);
    if (const auto* ray = std::get_if<GuardianBeam>(&event)) black_beam(moment, hands, *ray);
    if (const auto* shot = std::get_if<HelperShot>(&event))
        line(moment, moment.at(shot->from), moment.at(shot->to), fire * 0.5f, moment.left(8));
    if (const auto* wall = std::get_if<Ricochet>(&event))
        sparks(moment, wall->point, {.count = 8, .speed = 4, .ticks = 16, .colour = beam_blue});
    if (const auto* stop = std::get_if<ShieldStopped>(&event)) stopped(moment, *stop);
    if (const auto* bounce = std::get_if<GrenadeBounced>(&event))
        sparks(moment, bounce->point, {.count = 6, .speed = 2, .ticks = 14, .colour = plasma});
    if (const auto* end = std::get_if<GrenadeExploded>(&event)) blast(moment, end->point);

    // ---- Blows and wounds
    if (const auto* swing = std::get_if<Swing>(&event)) slash(moment, swing->fighter);
    if (const auto* harm = std::get_if<Damaged>(&event)) show_melee_hit(moment, *harm);
    if (const auto* spent = std::get_if<SkinSpent>(&event)) show_skin_break(moment, spent->fighter);
    if (const auto* harm = std::get_if<GuardianDamaged>(&event)) show_guardian_hit(moment, harm->guardian);
    if (const auto* hit = std::get_if<HelperHit>(&event))
        sparks(moment, hit->point,
               {.count = 12, .speed = 4, .ticks = 20, .colour = home_light(moment.scene, hit->owner) * 2});

    // ---- Who comes and goes
    if (const auto* died = std::get_if<Died>(&event)) show_death(moment, died->fighter);
    if (const auto* come = std::get_if<Respawned>(&event)) show_respawn(moment, come->fighter);
    if (const auto* healed = std::get_if<Healed>(&event)) show_healing(moment, *healed);
    if (const auto* found = std::get_if<PickedUp>(&event)) show_pickup(moment, found->fighter);
    if (const auto* passed = std::get_if<WallPassed>(&event)) show_passage(moment, *passed);
    if (const auto* jump = std::get_if<Jumped>(&event)) show_passage(moment, *jump);
    if (const auto* gone = std::get_if<HelperGone>(&event)) show_helper_gone(moment, *gone);

    // ---- Powers, and the Cube
    if (const auto* start = std::get_if<UltimateStarted>(&event)) show_ultimate_start(moment, start->fighter);
    if (const auto* effect = std::get_if<AbilityEffect>(&event)) show_erasure(moment, effect->point);
    if (const auto* turns = std::get_if<TwistTurning>(&event)) show_layer_jolt(moment, turns->move);
    if (const auto* done = std::get_if<TwistDone>(&event)) show_layer_jolt(moment, done->move);
}

}  // namespace qv_show::effects
