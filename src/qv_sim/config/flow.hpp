#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "qv_sim/config/units.hpp"

// match.ron: the course of a match in time. The document explains every number.
namespace qv_sim::config {

// Overrides FlowConfig for a battle royale on a larger Cube.
struct SizeFlow {
    Ticks event_interval;

    bool operator==(const SizeFlow&) const = default;
};
QV_RECORD(SizeFlow, event_interval)

struct FlowConfig {
    Ticks scramble_duration;
    std::vector<std::uint8_t> scramble_move_counts;
    Ticks event_interval;
    Ticks twist_warning;
    Ticks twist_rotation;
    Ticks blackout_flash_lead;
    std::vector<std::uint32_t> darkness_damage;  // HP a second, by blackout step
    Ticks sudden_death_delay;
    std::uint32_t sudden_death_damage = 0;
    Ticks end_delay;
    std::map<std::uint8_t, SizeFlow> sizes;  // by the edge of the Cube

    bool operator==(const FlowConfig&) const = default;
};
QV_RECORD(FlowConfig, scramble_duration, scramble_move_counts, event_interval, twist_warning, twist_rotation,
          blackout_flash_lead, darkness_damage, sudden_death_delay, sudden_death_damage, end_delay, (sizes))

}  // namespace qv_sim::config
