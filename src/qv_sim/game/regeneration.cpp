#include "qv_sim/game/regeneration.hpp"

#include <algorithm>
#include <numeric>

#include "qv_base/invariant.hpp"
#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;

std::uint32_t common_period(std::initializer_list<config::Regen> rates) {
    std::uint64_t period = 1;
    for (const auto& rate : rates) {
        if (rate.every != 0) period = std::lcm(period, std::uint64_t{rate.every});
        qv_base::invariant(period <= qv_base::never, "the times of regeneration have a common multiple in u32");
    }
    return static_cast<std::uint32_t>(period);
}

std::uint32_t gain(const config::Regen& rate, std::uint32_t parts) {
    const auto hundredths =
        qv_base::saturate<std::uint32_t>(qv_base::round_half_away(rate.hp * static_cast<float>(config::health_per_hp)));
    return qv_base::saturate<std::uint32_t>(std::uint64_t{hundredths} * parts / std::max<Tick>(rate.every, 1));
}

std::uint32_t times(std::uint32_t gain, float factor) {
    return qv_base::saturate<std::uint32_t>(qv_base::round_half_away(static_cast<double>(gain) * factor));
}

bool has_enemy_in_room(const Sim& sim, const Fighter& fighter) {
    return std::ranges::any_of(sim.fighters, [&](const Fighter& other) {
        return other.is_alive() && other.room == fighter.room && are_enemies(sim, fighter.number, other.number);
    });
}

std::uint32_t home_gain(const Sim& sim, const Fighter& fighter) {
    const auto& numbers = *sim.numbers->regeneration;
    if (!has_biome_features(sim)) return numbers.at_home;
    switch (biome_of(sim, fighter.room)) {
        case Biome::Forest: return has_enemy_in_room(sim, fighter) ? numbers.at_home : numbers.calm;
        case Biome::Labyrinth: return has_enemy_in_room(sim, fighter) ? numbers.fray : numbers.at_home;
        case Biome::Lagoon:
            return fighter.zone == config::ZoneKind::Water && !fighter.crouched ? numbers.water : numbers.at_home;
        default: return numbers.at_home;
    }
}

bool can_regenerate(const Sim& sim, const Fighter& fighter) {
    if (!fighter.is_standing() || fighter.health >= fighter.full_health || !sim.lit.has(fighter.room)) return false;
    const bool rested =
        !fighter.hurt_at || qv_base::ticks_between(*fighter.hurt_at, sim.tick) >= sim.config->fighter.home_regen_delay;
    return rested && !is_irradiated(sim, fighter.number);
}

}  // namespace

RegenerationNumbers regeneration_numbers(const config::Config& config) {
    const auto& fighter = config.fighter;
    const auto& biomes = config.biomes;
    const auto parts = common_period({fighter.regen, fighter.home_regen, biomes.lagoon.water_regen});
    const auto at_home = gain(fighter.home_regen, parts);
    return {.parts = parts,
            .anywhere = gain(fighter.regen, parts),
            .at_home = at_home,
            .calm = times(at_home, biomes.forest.calm_regen_factor),
            .fray = times(at_home, biomes.labyrinth.fray_regen_factor),
            .water = gain(biomes.lagoon.water_regen, parts)};
}

void regenerate(Sim& sim, Fighter& fighter) {
    if (!can_regenerate(sim, fighter)) return;
    const auto& numbers = *sim.numbers->regeneration;
    const auto home = is_at_home(sim, fighter) ? home_gain(sim, fighter) : 0;
    const bool by_home = home > numbers.anywhere;
    auto& rest = fighter.per_second[static_cast<std::size_t>(SecondShare::regeneration)];
    const std::uint64_t sum = std::uint64_t{by_home ? home : numbers.anywhere} + rest;
    rest = static_cast<std::uint32_t>(sum % numbers.parts);
    heal(sim, fighter, qv_base::saturate<std::int32_t>(sum / numbers.parts),
         by_home ? HealSource::home : HealSource::rest);
}

}  // namespace qv_sim::game
