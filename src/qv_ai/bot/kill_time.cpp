#include "qv_ai/bot/kill_time.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_base/table.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::config::FirearmConfig;
using qv_sim::game::falloff;
constexpr float never_kills = std::numeric_limits<float>::infinity();
constexpr float body_size = 0.68f;  // the radius of a disc as large as a body

float tangent(float degrees) {
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(degrees);
    return sin / cos;
}

float sword_time(const Here& here, const Fight& fight) {
    const auto& sword = here.config.weapons.sword;
    if (fight.distance > sword.reach) return never_kills;
    return std::ceil(fight.health / static_cast<float>(sword.damage)) * in_seconds(sword.swing_interval);
}

}  // namespace

Marksman marksman(const profile::Profile& profile) {
    return {profile.aim_error, profile.head_chance, profile.aim_legs, profile.aim_edge, profile.aim_edge_out};
}

float hit_rate(const FirearmConfig& gun, const Marksman& shooter, float distance, float speed) {
    const float flight = gun.bullet_speed > 0 ? distance / gun.bullet_speed : 0;
    const float miss = std::max(tangent(shooter.aim_error + gun.spread / 2) * distance + speed * 0.5f * flight, 0.001f);
    const float on_body = std::min(body_size / miss * (body_size / miss), 1.0f);
    const float torso = std::max(1 - shooter.head - shooter.legs - shooter.edge, 0.0f);
    return (torso + shooter.head) * on_body + shooter.legs * std::min(on_body, 0.7f) +
           shooter.edge * std::min(on_body, 0.5f / (shooter.edge_out + 1));
}

float kill_time(const Here& here, const Marksman& shooter, const Fight& fight) {
    const auto* gun = here.config.weapons.firearm(fight.weapon);
    if (!gun) return sword_time(here, fight);
    if (gun->beam_range && fight.distance > *gun->beam_range) return never_kills;
    const float damage = hit_rate(*gun, shooter, fight.distance, fight.speed) * static_cast<float>(gun->pellets) *
                         static_cast<float>(gun->damage) * falloff(gun->falloff, fight.distance);
    if (!(damage > 0)) return never_kills;
    return fight.health / damage * in_seconds(std::max<Tick>(gun->shot_interval, 1));
}

float expected_damage(const FirearmConfig& gun, float distance) {
    const auto pellets = static_cast<float>(gun.pellets);
    const float radius = std::max(tangent(gun.spread / 2) * distance, 0.001f);
    const float hits = std::max(1.0f, pellets * std::min(1.0f, body_size / radius * (body_size / radius)));
    return hits * static_cast<float>(gun.damage) * falloff(gun.falloff, distance);
}

Weapon weapon_for(const Here& here, float distance) {
    using enum Weapon;
    const auto& profile = here.profile;
    const auto has = [&](Weapon weapon) { return rounds_of(here, weapon) > 0; };
    const bool near = distance <= profile.shotgun_range;
    if (distance <= profile.autorifle_range && has(AutoRifle)) return AutoRifle;
    if (near && has(Shotgun)) return Shotgun;
    if (distance >= profile.railgun_range && has(Railgun))
        return distance > profile.railgun_max && has(Rifle) ? Rifle : Railgun;
    if (distance >= profile.rifle_range && has(Rifle)) return Rifle;
    for (const Weapon weapon : {AutoRifle, Pistol, Railgun, Rifle, Shotgun})
        if (has(weapon)) return weapon;
    return Sword;
}

float preferred_distance(const profile::Profile& profile, Weapon weapon) {
    const qv_base::Table<Weapon, float> distances{{profile.sword_distance, profile.pistol_distance,
                                                   profile.autorifle_distance, profile.shotgun_distance,
                                                   profile.rifle_distance, profile.railgun_distance}};
    return distances[weapon];
}

}  // namespace qv_ai::bot
