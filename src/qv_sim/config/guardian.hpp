#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/config/units.hpp"

// guardian.ron: the guardians that come out of the dark. The document explains every number.
namespace qv_sim::config {

struct GuardianConfig {
    std::uint8_t min_cube = 0;
    std::vector<std::uint8_t> alive;  // by the edge of the Cube, from min_cube on
    Ticks respawn_delay;
    std::uint32_t health = 0;
    Regen decay;
    float walk_factor = 0;
    std::uint32_t strike_damage = 0;
    Ticks strike_interval;
    float strike_reach = 0;
    Ticks strike_windup;
    Ticks beam_charge;
    float beam_hold_chance = 0;
    Ticks beam_hold_min;
    Ticks beam_hold_max;
    std::uint32_t beam_damage = 0;
    Ticks beam_interval;
    float hand_height = 0;
    float hand_reach = 0;
    float thorns_share = 0;
    float tube_radius = 0;
    float capsule_radius = 0;
    float capsule_height = 0;
    float eye_height = 0;
    Ticks sense_interval;
    float shield_raise = 0;
    float shield_lower = 0;
    Ticks shield_hold;
    float aim_range = 0;

    bool operator==(const GuardianConfig&) const = default;
};
QV_RECORD(GuardianConfig, min_cube, alive, respawn_delay, health, decay, walk_factor, strike_damage, strike_interval,
          strike_reach, strike_windup, beam_charge, beam_hold_chance, beam_hold_min, beam_hold_max, beam_damage,
          beam_interval, hand_height, hand_reach, thorns_share, tube_radius, capsule_radius, capsule_height, eye_height,
          sense_interval, shield_raise, shield_lower, shield_hold, aim_range)

}  // namespace qv_sim::config
