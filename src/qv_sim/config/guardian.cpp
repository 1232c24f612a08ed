#include "qv_sim/config/guardian.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/ranges.h>

#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

constexpr Ticks longest_beam_wait{65535};

bool check_arrival(const GuardianConfig& guardian, Rules& rules) {
    const auto& alive = guardian.alive;
    bool counts_fit = !alive.empty() && alive.size() <= 255 &&
                      std::ranges::all_of(alive, [](auto count) { return count >= 1 && count <= 16; });
    return rules.holds(guardian.min_cube >= 2, "min_cube", "a Cube has an edge of 2 or more, got {} (R-GRD-01)",
                       guardian.min_cube) &&
           rules.holds(counts_fit, "alive", "must be a list of 1 to 255 numbers from 1 to 16, got {} (R-GRD-01)",
                       fmt::format("{}", alive)) &&
           rules.longer_than_zero("respawn_delay", guardian.respawn_delay, "R-GRD-01");
}

bool check_hp(std::string_view field, std::uint32_t hp, Rules& rules) {
    return rules.above_zero(field, hp, "R-GRD-02") && rules.health_fits(field, hp, "R-GRD-02");
}

bool check_strike(const GuardianConfig& guardian, Rules& rules) {
    return check_hp("strike_damage", guardian.strike_damage, rules) &&
           rules.longer_than_zero("strike_interval", guardian.strike_interval, "R-GRD-02") &&
           rules.holds(guardian.strike_interval <= longest_in_a_byte, "strike_interval",
                       "{} is longer than {} ticks (R-GRD-02)", guardian.strike_interval, longest_in_a_byte.count) &&
           rules.positive("strike_reach", guardian.strike_reach, "R-GRD-02") &&
           rules.longer_than_zero("strike_windup", guardian.strike_windup, "R-GRD-02") &&
           rules.holds(guardian.strike_windup <= guardian.strike_interval, "strike_windup",
                       "{} is longer than strike_interval = {} (R-GRD-02)", guardian.strike_windup,
                       guardian.strike_interval);
}

bool check_beam(const GuardianConfig& guardian, Rules& rules) {
    auto fits_after = [](Ticks time, Ticks least) { return time >= least && time <= longest_beam_wait; };
    return rules.longer_than_zero("beam_charge", guardian.beam_charge, "R-GRD-02") &&
           rules.unit_interval("beam_hold_chance", guardian.beam_hold_chance, "R-GRD-02") &&
           rules.longer_than_zero("beam_hold_min", guardian.beam_hold_min, "R-GRD-02") &&
           rules.holds(fits_after(guardian.beam_hold_max, guardian.beam_hold_min), "beam_hold_max",
                       "{} must be no shorter than beam_hold_min = {} and at most {} ticks (R-GRD-02)",
                       guardian.beam_hold_max, guardian.beam_hold_min, longest_beam_wait.count) &&
           check_hp("beam_damage", guardian.beam_damage, rules) &&
           rules.holds(fits_after(guardian.beam_interval, guardian.beam_charge), "beam_interval",
                       "{} must be no shorter than beam_charge = {} and at most {} ticks (R-GRD-02)",
                       guardian.beam_interval, guardian.beam_charge, longest_beam_wait.count);
}

bool check_body(const GuardianConfig& guardian, Rules& rules) {
    auto inside_capsule = [&](std::string_view field, float height) {
        return rules.positive(field, height, "R-GRD-02") &&
               rules.holds(height <= guardian.capsule_height, field,
                           "{} m is above the top of the capsule, {} m (R-GRD-02)", height, guardian.capsule_height);
    };
    return inside_capsule("hand_height", guardian.hand_height) &&
           rules.holds(std::isfinite(guardian.hand_reach) && guardian.hand_reach >= 0, "hand_reach",
                       "must be a length of 0 or more, got {} (R-GRD-02)", guardian.hand_reach) &&
           rules.unit_interval("thorns_share", guardian.thorns_share, "R-GRD-03") &&
           rules.length("capsule_radius", guardian.capsule_radius, "R-GRD-02") &&
           rules.length("capsule_height", guardian.capsule_height, "R-GRD-02") &&
           rules.holds(guardian.capsule_height > 2 * guardian.capsule_radius, "capsule_height",
                       "{} m is not taller than two radii of {} m (R-GRD-02)", guardian.capsule_height,
                       guardian.capsule_radius) &&
           inside_capsule("eye_height", guardian.eye_height) &&
           rules.holds(std::isfinite(guardian.tube_radius) && guardian.tube_radius > guardian.capsule_radius,
                       "tube_radius", "the tube of {} m must stand around the capsule of {} m (R-GRD-03)",
                       guardian.tube_radius, guardian.capsule_radius);
}

bool check_mind(const GuardianConfig& guardian, Rules& rules) {
    return rules.longer_than_zero("sense_interval", guardian.sense_interval, "R-GRD-02") &&
           rules.share("shield_raise", guardian.shield_raise, "R-GRD-03") &&
           rules.holds(guardian.shield_lower >= 0 && guardian.shield_lower < guardian.shield_raise, "shield_lower",
                       "must lie in [0, shield_raise = {}), got {} (R-GRD-03)", guardian.shield_raise,
                       guardian.shield_lower) &&
           rules.longer_than_zero("shield_hold", guardian.shield_hold, "R-GRD-03") &&
           rules.positive("aim_range", guardian.aim_range, "R-GRD-03");
}

}  // namespace

bool check(const GuardianConfig& guardian, Rules& rules) {
    return check_arrival(guardian, rules) && check_hp("health", guardian.health, rules) &&
           rules.regen("decay", guardian.decay, "R-GRD-02") &&
           rules.regen_within_health("decay", guardian.decay, guardian.health, "R-GRD-02") &&
           rules.positive("walk_factor", guardian.walk_factor, "R-GRD-02") &&
           rules.holds(guardian.walk_factor <= 10, "walk_factor", "must not exceed 10, got {} (R-GRD-02)",
                       guardian.walk_factor) &&
           check_strike(guardian, rules) && check_beam(guardian, rules) && check_body(guardian, rules) &&
           check_mind(guardian, rules);
}

}  // namespace qv_sim::config
