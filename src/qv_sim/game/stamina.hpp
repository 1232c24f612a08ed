#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// In sixtieths of a point. Continuous costs and gains are per tick.
struct StaminaNumbers {
    std::uint32_t full = 0;
    std::uint32_t run_cost = 0;
    std::uint32_t rest_gain = 0;
    std::uint32_t run_again = 0;
    std::uint32_t shield_cost = 0;
    std::uint32_t shield_to_raise = 0;
    std::uint32_t heal_cost = 0;
    std::uint32_t heal_to_turn_on = 0;
    std::uint32_t scan_cost = 0;
    std::uint32_t ammo_cost = 0;
    std::uint32_t eraser_cost = 0;
    std::uint32_t turn_cost = 0;
};
StaminaNumbers stamina_numbers(const config::Config& config);

std::uint32_t stamina_of_points(double points);

// Every cost goes through here. A fighter at zero is winded: it walks, its shield closes, its aura turns off.
void spend_stamina(Sim& sim, Fighter& fighter, std::uint32_t cost);

// Up to full. A winded fighter runs again once it is rested.
void gain_stamina(const Sim& sim, Fighter& fighter, std::uint32_t gain);

}  // namespace qv_sim::game
