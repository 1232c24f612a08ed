#include "qv_sim/game/shots.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

namespace {

bool has_crystal_skin(const Sim& sim, const Fighter& fighter) {
    return sim.config->races.race(fighter.race).race_trait == config::RaceTrait::CrystalSkin;
}

// A crystal skin absorbs a part of one shot, then has to grow back.
bool spend_skin(Sim& sim, FighterId number, FighterId shooter) {
    auto& fighter = sim.fighters[number];
    if (!has_biome_features(sim) || sim.tick < fighter.skin_ready_at) return false;
    if (!has_crystal_skin(sim, fighter) || !is_at_home(sim, fighter)) return false;
    fighter.skin_ready_at = qv_base::add_ticks(sim.tick, sim.config->biomes.crystal_canyon.skin_cooldown);
    sim.events.push_back(SkinSpent{number, shooter});
    return true;
}

bool same_hit(const Damage& a, const Damage& b) {
    return a.shot == b.shot && a.target == b.target && a.on_shield == b.on_shield && a.cause == b.cause;
}

}  // namespace

std::int32_t shot_damage(const Sim& sim, const ShotHit& hit) {
    const auto& gun = firearm(sim, hit.weapon);
    const float full = static_cast<float>(gun.damage) * config::health_per_hp;
    auto damage = qv_base::saturate<std::int32_t>(qv_base::round_half_away(full * falloff(gun.falloff, hit.flown)));
    damage = scaled(damage, hit.power);
    if (hit.hot) damage = scaled(damage, sim.config->biomes.forge.heat_factor);
    if (hit.head) damage = scaled(damage, sim.config->weapons.headshot.factor);
    if (hit.bounced) damage = scaled(damage, sim.config->biomes.crystal_canyon.damage_factor);
    return damage;
}

bool is_headshot(const Sim& sim, FighterId number, Vec3 point) {
    const auto& fighter = sim.fighters[number];
    if (fighter.fall) return false;
    const auto body = target_of(sim, fighter);
    return dot(point - body.feet, body.up) > eye_height(sim, body.crouched) - sim.config->weapons.headshot.below_eyes;
}

void queue_hit(Sim& sim, Damage damage) {
    const auto earlier = std::ranges::find_if(sim.damage, [&](const Damage& other) { return same_hit(other, damage); });
    const float skin_factor = sim.config->biomes.crystal_canyon.skin_factor;
    if (earlier != sim.damage.end()) {
        if (earlier->skin_spent) damage.amount = scaled(damage.amount, skin_factor);
        earlier->amount = qv_base::saturate<std::int32_t>(std::int64_t{earlier->amount} + damage.amount);
        earlier->head |= damage.head;
        return;
    }
    if (damage.cause.kind == CauseKind::weapon && !damage.on_shield &&
        spend_skin(sim, damage.target, damage.cause.fighter)) {
        damage.skin_spent = true;
        damage.amount = scaled(damage.amount, skin_factor);
    }
    sim.damage.push_back(damage);
}

bool bounces_off(const Sim& sim, const arena::Hit& wall, Vec3 direction) {
    return has_biome_features(sim) && sim.config->biomes.crystal_canyon.bounces > 0 &&
           wall.obstacle == arena::Obstacle::Prop && wall.material == arena::Material::Crystal &&
           dot(direction, wall.normal) < 0;
}

Vec3 reflect_direction(const arena::Hit& wall, Vec3 direction) {
    const Vec3 away = direction - wall.normal * (2 * dot(direction, wall.normal));
    return geom::normalised(away).value_or(direction);
}

}  // namespace qv_sim::game
