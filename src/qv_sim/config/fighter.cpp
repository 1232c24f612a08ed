#include "qv_sim/config/fighter.hpp"

#include <cmath>

#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

constexpr Ticks longest_bar{3600 * ticks_per_second};

bool within_stamina(std::string_view field, float points, float stamina_full, std::string_view code, Rules& rules) {
    return rules.holds(points <= stamina_full, field, "{} points is more than stamina_full = {} ({})", points,
                       stamina_full, code);
}

bool check_movement(const FighterConfig& fighter, Rules& rules) {
    return rules.above_zero("max_health", fighter.max_health, "R-FTR-03") &&
           rules.health_fits("max_health", fighter.max_health, "R-FTR-03") &&
           rules.speed("run_speed", fighter.run_speed, "R-FTR-04") &&
           rules.share("backward_speed_factor", fighter.backward_speed_factor, "R-FTR-04") &&
           rules.share("walk_speed_factor", fighter.walk_speed_factor, "R-FTR-08") &&
           rules.share("crouch_speed_factor", fighter.crouch_speed_factor, "R-FTR-08") &&
           rules.speed("knees_speed", fighter.knees_speed, "R-RACE-12");
}

bool check_stamina(const FighterConfig& fighter, Rules& rules) {
    return rules.stamina_amount("stamina_full", fighter.stamina_full, "R-FTR-09") &&
           rules.stamina_rate("stamina_run_cost", fighter.stamina_run_cost, "R-FTR-09") &&
           rules.stamina_rate("stamina_rest_gain", fighter.stamina_rest_gain, "R-FTR-09") &&
           rules.stamina_amount("stamina_run_again", fighter.stamina_run_again, "R-FTR-09") &&
           within_stamina("stamina_run_again", fighter.stamina_run_again, fighter.stamina_full, "R-FTR-09", rules);
}

bool check(const ShieldConfig& shield, float stamina_full, Rules& rules) {
    return rules.stamina_rate("shield.stamina_cost", shield.stamina_cost, "R-SHLD-01") &&
           rules.stamina_amount("shield.stamina_to_raise", shield.stamina_to_raise, "R-SHLD-01") &&
           within_stamina("shield.stamina_to_raise", shield.stamina_to_raise, stamina_full, "R-SHLD-01", rules) &&
           rules.positive("shield.width", shield.width, "R-SHLD-02") &&
           rules.positive("shield.height", shield.height, "R-SHLD-02") &&
           rules.positive("shield.distance", shield.distance, "R-SHLD-02") &&
           rules.longer_than_zero("shield.open_time", shield.open_time, "R-SHLD-04") &&
           rules.no_longer_than(longest_in_a_byte, "shield.open_time", shield.open_time, "R-SHLD-04") &&
           rules.longer_than_zero("shield.close_time", shield.close_time, "R-SHLD-04") &&
           rules.no_longer_than(longest_in_a_byte, "shield.close_time", shield.close_time, "R-SHLD-04") &&
           rules.stamina_amount("shield.stamina_per_hp", shield.stamina_per_hp, "R-SHLD-03") &&
           rules.share("shield.health_share", shield.health_share, "R-SHLD-03");
}

bool check(const HealConfig& heal, float stamina_full, Rules& rules) {
    return rules.stamina_rate("heal.stamina_cost", heal.stamina_cost, "R-ABIL-03") &&
           rules.stamina_amount("heal.stamina_to_turn_on", heal.stamina_to_turn_on, "R-ABIL-03") &&
           within_stamina("heal.stamina_to_turn_on", heal.stamina_to_turn_on, stamina_full, "R-ABIL-03", rules) &&
           rules.positive("heal.radius", heal.radius, "R-ABIL-03") &&
           rules.above_zero("heal.health_per_second", heal.health_per_second, "R-ABIL-03") &&
           rules.longer_than_zero("heal.idle_time", heal.idle_time, "R-ABIL-03");
}

bool check(const ScanConfig& scan, float stamina_full, Rules& rules) {
    return rules.stamina_amount("scan.stamina_cost", scan.stamina_cost, "R-ABIL-04") &&
           within_stamina("scan.stamina_cost", scan.stamina_cost, stamina_full, "R-ABIL-04", rules) &&
           rules.longer_than_zero("scan.time", scan.time, "R-ABIL-04");
}

bool check(const AmmoConfig& ammo, float stamina_full, Rules& rules) {
    return rules.stamina_amount("ammo.stamina_cost", ammo.stamina_cost, "R-ABIL-07") &&
           within_stamina("ammo.stamina_cost", ammo.stamina_cost, stamina_full, "R-ABIL-07", rules);
}

bool check(const EraserConfig& eraser, Rules& rules) {
    auto at_most_all = [&](std::string_view field, std::uint32_t percent) {
        return rules.holds(percent <= 100, field, "{} % is more than the full stamina (R-ABIL-09)", percent);
    };
    return rules.above_zero("eraser.stamina_cost_percent", eraser.stamina_cost_percent, "R-ABIL-09") &&
           at_most_all("eraser.stamina_cost_percent", eraser.stamina_cost_percent) &&
           at_most_all("eraser.item_refund_percent", eraser.item_refund_percent) &&
           at_most_all("eraser.grenade_fee_percent", eraser.grenade_fee_percent) &&
           at_most_all("eraser.ult_cost_percent", eraser.ult_cost_percent) &&
           rules.holds(eraser.ult_cost_percent >= eraser.stamina_cost_percent, "eraser.ult_cost_percent",
                       "{} % is less than stamina_cost_percent = {} % (R-ABIL-09)", eraser.ult_cost_percent,
                       eraser.stamina_cost_percent) &&
           rules.positive("eraser.radius_start", eraser.radius_start, "R-ABIL-09") &&
           rules.holds(std::isfinite(eraser.radius_end) && eraser.radius_end >= eraser.radius_start,
                       "eraser.radius_end", "{} m is less than radius_start = {} m (R-ABIL-09)", eraser.radius_end,
                       eraser.radius_start) &&
           rules.longer_than_zero("eraser.time", eraser.time, "R-ABIL-09");
}

bool check(const UltimateConfig& ultimate, Rules& rules) {
    auto part_of_bar = [&](std::string_view field, std::uint32_t percent) {
        return rules.above_zero(field, percent, "R-ULT-02") &&
               rules.holds(percent <= 100, field, "{} % is more than the whole bar (R-ULT-02)", percent);
    };
    return rules.longer_than_zero("ultimate.full_time", ultimate.full_time, "R-ULT-02") &&
           rules.no_longer_than(longest_bar, "ultimate.full_time", ultimate.full_time, "R-ULT-02") &&
           rules.above_zero("ultimate.enemy_near_factor", ultimate.enemy_near_factor, "R-ULT-02") &&
           part_of_bar("ultimate.kill_percent", ultimate.kill_percent) &&
           part_of_bar("ultimate.guardian_kill_percent", ultimate.guardian_kill_percent) &&
           part_of_bar("ultimate.scan_percent", ultimate.scan_percent) &&
           rules.above_zero("ultimate.heal_hp_per_percent", ultimate.heal_hp_per_percent, "R-ULT-02") &&
           rules.above_zero("ultimate.shield_hp_per_percent", ultimate.shield_hp_per_percent, "R-ULT-02");
}

bool check_body(const FighterConfig& fighter, Rules& rules) {
    float two_radii = 2 * fighter.capsule_radius;
    return rules.positive("jump_height", fighter.jump_height, "R-FTR-04") &&
           rules.unit_interval("air_control", fighter.air_control, "R-FTR-04") &&
           rules.positive("capsule_radius", fighter.capsule_radius, "R-FTR-04") &&
           rules.length("capsule_height", fighter.capsule_height, "R-FTR-04") &&
           rules.holds(fighter.capsule_height >= two_radii, "capsule_height",
                       "a capsule {} m high cannot have radius {} m (R-FTR-04)", fighter.capsule_height,
                       fighter.capsule_radius) &&
           rules.positive("eye_height", fighter.eye_height, "R-FTR-04") &&
           rules.holds(fighter.capsule_height >= fighter.eye_height, "eye_height",
                       "eyes at {} m are above the capsule top at {} m (R-FTR-04)", fighter.eye_height,
                       fighter.capsule_height) &&
           rules.positive("crouch_height", fighter.crouch_height, "R-FTR-08") &&
           rules.holds(two_radii <= fighter.crouch_height && fighter.crouch_height <= fighter.capsule_height,
                       "crouch_height",
                       "must lie between two capsule radii ({} m) and capsule_height ({} m), got {} m (R-FTR-08)",
                       two_radii, fighter.capsule_height, fighter.crouch_height) &&
           rules.positive("crouch_eye_height", fighter.crouch_eye_height, "R-FTR-08") &&
           rules.holds(fighter.crouch_height >= fighter.crouch_eye_height, "crouch_eye_height",
                       "eyes at {} m are above the crouched capsule top at {} m (R-FTR-08)", fighter.crouch_eye_height,
                       fighter.crouch_height);
}

}  // namespace

bool check(const FighterConfig& fighter, Rules& rules) {
    return check_movement(fighter, rules) && check_stamina(fighter, rules) &&
           rules.longer_than_zero("ability_choice_time", fighter.ability_choice_time, "R-ABIL-02") &&
           rules.longer_than_zero("wave_time", fighter.wave_time, "R-FTR-10") &&
           rules.holds(fighter.wave_time <= longest_in_a_byte, "wave_time",
                       "must last at most {} ticks, got {} (R-FTR-10)", longest_in_a_byte.count,
                       fighter.wave_time.count) &&
           check(fighter.shield, fighter.stamina_full, rules) && check(fighter.heal, fighter.stamina_full, rules) &&
           check(fighter.scan, fighter.stamina_full, rules) && check(fighter.ammo, fighter.stamina_full, rules) &&
           check(fighter.eraser, rules) && check(fighter.ultimate, rules) && check_body(fighter, rules) &&
           rules.regen("regen", fighter.regen, "R-BIOME-02") &&
           rules.regen_within_health("regen", fighter.regen, fighter.max_health, "R-BIOME-02") &&
           rules.regen("home_regen", fighter.home_regen, "R-BIOME-02") &&
           rules.regen_within_health("home_regen", fighter.home_regen, fighter.max_health, "R-BIOME-02") &&
           rules.longer_than_zero("home_regen_delay", fighter.home_regen_delay, "R-BIOME-02");
}

}  // namespace qv_sim::config
