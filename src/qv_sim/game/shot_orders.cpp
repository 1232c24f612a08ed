#include "qv_sim/game/shot_orders.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

void fire(Sim& sim, const ShotOrder& order) {
    const auto& shooter = sim.fighters[order.shooter];
    const auto& target = sim.fighters[order.target];
    if (!shooter.is_alive() || !target.is_alive() || !fires_bullets(sim, order.weapon)) return;
    const Vec3 from = order.from.value_or(shooter.motion.position + shooter.motion.up * eye_height(sim, false));
    const auto direction = geom::normalised(target_of(sim, target).middle() - from);
    if (!direction) return;
    const std::uint32_t shot = sim.next_shot++;
    const float speed = firearm(sim, order.weapon).bullet_speed;
    sim.bullets.push_back({.shot = shot,
                           .shooter = order.shooter,
                           .weapon = order.weapon,
                           .position = from,
                           .direction = *direction,
                           .speed = speed,
                           .leg_from = from,
                           .fixed_damage = order.damage});
    sim.events.push_back(QueuedShot{order.shooter, shot, from, *direction * speed});
}

}  // namespace

void fire_ordered_shots(Sim& sim, TickContext& tick) {
    for (const auto& order : sim.shot_orders) fire(sim, order);
    sim.shot_orders.clear();
    tick.first_new_bullet = sim.bullets.size();  // no lag compensation: no player aimed these
}

bool fires_bullets(const Sim& sim, config::Weapon weapon) {
    return weapon != config::Weapon::Sword && !firearm(sim, weapon).beam_range;
}

}  // namespace qv_sim::game
