#include "qv_sim/config/flow.hpp"

#include <algorithm>

#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

constexpr std::size_t blackout_steps = 7;

// No Cube has more twists and blackout steps in a match than this; and a match may take half of all the ticks that can
// be counted, which always leaves enough for sudden death.
constexpr std::uint64_t most_events = 700;
constexpr Ticks longest_match{qv_base::never / 2};

bool check_scramble(const FlowConfig& flow, Rules& rules) {
    const auto& counts = flow.scramble_move_counts;
    auto is_valid_count = [&](std::size_t i) {
        auto field = fmt::format("scramble_move_counts[{}]", i);
        auto moves = counts[i];
        return rules.holds(moves >= 1 && moves <= 6, field, "must be from 1 to 6 quarter turns, got {} (R-FLOW-02)",
                           moves) &&
               (i == 0 ||
                rules.holds(moves > counts[i - 1], field, "lengths must be ascending without repeats, got {} after {}",
                            moves, counts[i - 1])) &&
               rules.holds(flow.scramble_duration % moves == 0, field,
                           "scramble_duration of {} ticks does not split into {} whole-tick moves (R-TWIST-06)",
                           flow.scramble_duration.count, moves);
    };
    if (!rules.longer_than_zero("scramble_duration", flow.scramble_duration, "R-FLOW-02") ||
        !rules.holds(!counts.empty(), "scramble_move_counts", "needs at least one allowed scramble length (R-FLOW-02)"))
        return false;
    for (std::size_t i = 0; i < counts.size(); ++i)
        if (!is_valid_count(i)) return false;
    return true;
}

bool check_darkness(const FlowConfig& flow, Rules& rules) {
    const auto& damage = flow.darkness_damage;
    if (!rules.holds(damage.size() == blackout_steps, "darkness_damage",
                     "needs one value per blackout step: {}, got {} (R-DARK-02)", blackout_steps, damage.size()))
        return false;
    for (std::size_t i = 0; i < damage.size(); ++i)
        if (!rules.above_zero(fmt::format("darkness_damage[{}]", i), damage[i], "R-DARK-02")) return false;
    return true;
}

bool check_sizes(const FlowConfig& flow, Ticks twist, Rules& rules) {
    for (const auto& [edge, size] : flow.sizes) {
        auto entry = fmt::format("sizes[{}]", edge);
        auto interval = entry + ".event_interval";
        if (!rules.holds(edge >= 3, entry, "must name a Cube larger than 2x2x2, got {} (R-SIZE-08)", edge) ||
            !rules.holds(twist <= size.event_interval, interval,
                         "twist_warning + twist_rotation = {} must fit in {} (R-TWIST-02)", twist,
                         size.event_interval) ||
            !rules.holds(flow.blackout_flash_lead <= size.event_interval, interval,
                         "must not be shorter than blackout_flash_lead = {} (R-DARK-01)", flow.blackout_flash_lead))
            return false;
    }
    return true;
}

bool check_length(const FlowConfig& flow, Rules& rules) {
    std::uint64_t interval = flow.event_interval;
    for (const auto& [edge, size] : flow.sizes) interval = std::max<std::uint64_t>(interval, size.event_interval);
    auto match =
        std::uint64_t(flow.scramble_duration) + most_events * interval + flow.sudden_death_delay + flow.end_delay;
    return rules.holds(match <= longest_match, "event_interval",
                       "a match of {} events would last {} s, more than {} s (R-FLOW-03)", most_events,
                       match / ticks_per_second, longest_match / ticks_per_second);
}

}  // namespace

bool check(const FlowConfig& flow, Rules& rules) {
    // The sum saturates at the longest time, which fits in no shorter interval.
    Ticks twist{qv_base::add_ticks(flow.twist_warning, flow.twist_rotation)};
    return check_scramble(flow, rules) && rules.longer_than_zero("event_interval", flow.event_interval, "R-FLOW-03") &&
           rules.longer_than_zero("twist_warning", flow.twist_warning, "R-TWIST-02") &&
           rules.longer_than_zero("twist_rotation", flow.twist_rotation, "R-TWIST-02") &&
           rules.holds(twist <= flow.event_interval, "twist_rotation",
                       "twist_warning + twist_rotation = {} must fit in event_interval = {} (R-TWIST-02)", twist,
                       flow.event_interval) &&
           rules.longer_than_zero("blackout_flash_lead", flow.blackout_flash_lead, "R-DARK-01") &&
           rules.holds(flow.blackout_flash_lead <= flow.event_interval, "blackout_flash_lead",
                       "{} must not exceed event_interval = {} (R-DARK-01)", flow.blackout_flash_lead,
                       flow.event_interval) &&
           check_darkness(flow, rules) &&
           rules.longer_than_zero("sudden_death_delay", flow.sudden_death_delay, "R-FLOW-07") &&
           rules.above_zero("sudden_death_damage", flow.sudden_death_damage, "R-FLOW-07") &&
           check_sizes(flow, twist, rules) && check_length(flow, rules);
}

}  // namespace qv_sim::config
