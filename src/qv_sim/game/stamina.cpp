#include "qv_sim/game/stamina.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/abilities.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

std::uint32_t stamina_of_points(double points) {
    return qv_base::saturate<std::uint32_t>(qv_base::round_half_away(points * config::stamina_per_point));
}

StaminaNumbers stamina_numbers(const config::Config& config) {
    const auto& fighter = config.fighter;
    // Points a second are sixtieths a tick.
    const auto per_tick = [](double points) {
        return qv_base::saturate<std::uint32_t>(qv_base::round_half_away(points));
    };
    return {
        .full = stamina_of_points(fighter.stamina_full),
        .run_cost = per_tick(fighter.stamina_run_cost),
        .rest_gain = per_tick(fighter.stamina_rest_gain),
        .run_again = stamina_of_points(fighter.stamina_run_again),
        .shield_cost = per_tick(fighter.shield.stamina_cost),
        .shield_to_raise = stamina_of_points(fighter.shield.stamina_to_raise),
        .heal_cost = per_tick(fighter.heal.stamina_cost),
        .heal_to_turn_on = stamina_of_points(fighter.heal.stamina_to_turn_on),
        .scan_cost = stamina_of_points(fighter.scan.stamina_cost),
        .ammo_cost = stamina_of_points(fighter.ammo.stamina_cost),
        .eraser_cost = stamina_of_points(fighter.eraser.stamina_cost_percent * double{fighter.stamina_full} / 100),
        .turn_cost = stamina_of_points(config.modes.player_turn.stamina_cost),
    };
}

void spend_stamina(Sim& sim, Fighter& fighter, std::uint32_t cost) {
    if (cost == 0) return;
    fighter.stamina -= std::min(fighter.stamina, cost);
    if (fighter.stamina > 0) return;
    fighter.winded = true;
    interrupt_ability(sim, fighter.number, Interruption::soft);
}

void gain_stamina(const Sim& sim, Fighter& fighter, std::uint32_t gain) {
    const auto& numbers = *sim.numbers->stamina;
    fighter.stamina += std::min(gain, numbers.full - std::min(fighter.stamina, numbers.full));
    if (fighter.stamina >= numbers.run_again) fighter.winded = false;
}

}  // namespace qv_sim::game
