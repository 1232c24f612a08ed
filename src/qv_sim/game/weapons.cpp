#include "qv_sim/game/weapons.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

constexpr std::uint32_t max_pellets = 100;  // in one shot: each is a bullet that flies and is traced

}  // namespace

WeaponNumbers weapon_numbers(const config::Config& config) {
    WeaponNumbers numbers;
    for (const auto& [weapon, firearm] : config.weapons.firearms) {
        const auto i = static_cast<std::size_t>(weapon);
        numbers.firearms[i] = firearm;
        numbers.firearms[i].pellets = std::min(firearm.pellets, max_pellets);
        numbers.max_rounds[i] =
            qv_base::saturate<std::uint32_t>(std::uint64_t{firearm.magazine} * config.weapons.max_magazines);
        if (!firearm.bloom) continue;
        const auto& bloom = *firearm.bloom;
        const double most = double{bloom_decay_per_tick} * bloom.recovery;
        numbers.max_bloom[i] = qv_base::saturate<std::uint32_t>(most);
        numbers.bloom_per_shot[i] =
            qv_base::saturate<std::uint32_t>(qv_base::round_half_away(most * bloom.per_shot / bloom.max));
    }
    return numbers;
}

const config::FirearmConfig& firearm(const Sim& sim, config::Weapon weapon) {
    return sim.numbers->weapons->firearms[static_cast<std::size_t>(weapon)];
}

std::uint32_t max_rounds(const Sim& sim, config::Weapon weapon) {
    return sim.numbers->weapons->max_rounds[static_cast<std::size_t>(weapon)];
}

const config::StrikeConfig& strike_config(const Sim& sim, config::Weapon weapon) {
    const auto& strikes = sim.config->weapons.strike;
    return is_two_handed(weapon) ? strikes.two_handed : strikes.one_handed;
}

float falloff(const config::DamageFalloff& falloff, float distance) {
    const auto& [full, least, factor] = falloff;
    if (distance <= full) return 1;
    if (distance >= least) return factor;
    return 1 + (factor - 1) * (distance - full) / (least - full);
}

float shot_cone(const config::Config& config, const config::FirearmConfig& gun, const Steadiness& steadiness) {
    const float moving = steadiness.grounded
                             ? gun.move_spread * std::min(1.0f, steadiness.pace / config.fighter.run_speed)
                             : gun.move_spread + config.weapons.air_spread;
    const float cone = gun.spread + steadiness.bloom + moving;
    return steadiness.crouched ? cone * config.weapons.crouch_spread_factor : cone;
}

float shot_cone(const Sim& sim, const Fighter& fighter, config::Weapon weapon) {
    const auto& gun = firearm(sim, weapon);
    const auto& motion = fighter.motion;
    float bloom = 0;
    if (const auto most = sim.numbers->weapons->max_bloom[static_cast<std::size_t>(weapon)])
        bloom = gun.bloom->max * static_cast<float>(std::min(fighter.bloom, most)) / static_cast<float>(most);
    const float pace = length(motion.velocity - motion.up * dot(motion.velocity, motion.up));
    return shot_cone(*sim.config, gun, {bloom, pace, motion.grounded, fighter.crouched});
}

void widen_cone(const Sim& sim, Fighter& fighter) {
    const auto& numbers = *sim.numbers->weapons;
    const auto i = static_cast<std::size_t>(fighter.in_hand);
    fighter.bloom = std::min(qv_base::saturate<std::uint32_t>(std::uint64_t{fighter.bloom} + numbers.bloom_per_shot[i]),
                             numbers.max_bloom[i]);
}

}  // namespace qv_sim::game
