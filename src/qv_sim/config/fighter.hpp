#pragma once

#include <cstdint>

#include "qv_sim/config/units.hpp"

// fighter.ron: what every fighter is and can do, whatever its race. The document explains every number.
// Distances are metres, speeds m/s, stamina points (a second, where it lasts), health HP.
namespace qv_sim::config {

struct ShieldConfig {
    float stamina_cost = 0;
    float stamina_to_raise = 0;
    float width = 0;
    float height = 0;
    float distance = 0;
    Ticks open_time;
    Ticks close_time;
    float stamina_per_hp = 0;
    float health_share = 0;

    bool operator==(const ShieldConfig&) const = default;
};
QV_RECORD(ShieldConfig, stamina_cost, stamina_to_raise, width, height, distance, open_time, close_time, stamina_per_hp,
          health_share)

struct HealConfig {
    float stamina_cost = 0;
    float stamina_to_turn_on = 0;
    float radius = 0;
    std::uint32_t health_per_second = 0;
    Ticks idle_time;

    bool operator==(const HealConfig&) const = default;
};
QV_RECORD(HealConfig, stamina_cost, stamina_to_turn_on, radius, health_per_second, idle_time)

struct ScanConfig {
    float stamina_cost = 0;
    Ticks time;
    std::uint8_t rooms = 0;

    bool operator==(const ScanConfig&) const = default;
};
QV_RECORD(ScanConfig, stamina_cost, time, rooms)

struct AmmoConfig {
    float stamina_cost = 0;

    bool operator==(const AmmoConfig&) const = default;
};
QV_RECORD(AmmoConfig, stamina_cost)

struct AsceticConfig {
    std::uint32_t ult_bonus_percent = 0;

    bool operator==(const AsceticConfig&) const = default;
};
QV_RECORD(AsceticConfig, ult_bonus_percent)

struct EraserConfig {
    std::uint32_t stamina_cost_percent = 0;
    std::uint32_t item_refund_percent = 0;
    std::uint32_t grenade_fee_percent = 0;
    std::uint32_t ult_cost_percent = 0;
    float radius_start = 0;
    float radius_end = 0;
    Ticks time;

    bool operator==(const EraserConfig&) const = default;
};
QV_RECORD(EraserConfig, stamina_cost_percent, item_refund_percent, grenade_fee_percent, ult_cost_percent, radius_start,
          radius_end, time)

struct UltimateConfig {
    Ticks full_time;
    std::uint32_t enemy_near_factor = 0;
    std::uint32_t kill_percent = 0;
    std::uint32_t guardian_kill_percent = 0;
    std::uint32_t heal_hp_per_percent = 0;
    std::uint32_t shield_hp_per_percent = 0;
    std::uint32_t scan_percent = 0;

    bool operator==(const UltimateConfig&) const = default;
};
QV_RECORD(UltimateConfig, full_time, enemy_near_factor, kill_percent, guardian_kill_percent, heal_hp_per_percent,
          shield_hp_per_percent, scan_percent)

struct FighterConfig {
    std::uint32_t max_health = 0;
    float run_speed = 0;
    float backward_speed_factor = 0;
    float walk_speed_factor = 0;
    float crouch_speed_factor = 0;
    float knees_speed = 0;
    float stamina_full = 0;
    float stamina_run_cost = 0;
    float stamina_rest_gain = 0;
    float stamina_run_again = 0;
    Ticks ability_choice_time;
    Ticks wave_time;
    ShieldConfig shield;
    HealConfig heal;
    ScanConfig scan;
    AmmoConfig ammo;
    AsceticConfig ascetic;
    EraserConfig eraser;
    UltimateConfig ultimate;
    float jump_height = 0;
    float air_control = 0;
    float capsule_radius = 0;
    float capsule_height = 0;
    float eye_height = 0;
    float crouch_height = 0;
    float crouch_eye_height = 0;
    Regen regen;
    Regen home_regen;
    Ticks home_regen_delay;

    bool operator==(const FighterConfig&) const = default;
};
QV_RECORD(FighterConfig, max_health, run_speed, backward_speed_factor, walk_speed_factor, crouch_speed_factor,
          knees_speed, stamina_full, stamina_run_cost, stamina_rest_gain, stamina_run_again, ability_choice_time,
          wave_time, shield, heal, scan, ammo, ascetic, eraser, ultimate, jump_height, air_control, capsule_radius,
          capsule_height, eye_height, crouch_height, crouch_eye_height, regen, home_regen, home_regen_delay)

}  // namespace qv_sim::config
