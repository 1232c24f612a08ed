#pragma once

#include "qv_sim/config/units.hpp"

// perception.ron: what bots see and hear. Distances are metres, angles degrees.
namespace qv_sim::config {

struct PerceptionConfig {
    float fov = 0;
    float sight_range = 0;
    Ticks sight_period;
    float hearing_range = 0;
    float hearing_error = 0;

    bool operator==(const PerceptionConfig&) const = default;
};
QV_RECORD(PerceptionConfig, fov, sight_range, sight_period, hearing_range, hearing_error)

}  // namespace qv_sim::config
