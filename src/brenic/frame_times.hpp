#pragma once

#include <array>
#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "engine/app/app.hpp"

namespace brenic {

// How long the frames of a screenshot run took. A resource.
struct FrameTimes {
    using Duration = std::chrono::nanoseconds;

    std::vector<Duration> cpu;     // the whole frame, without waiting for the card
    std::vector<Duration> main;    // from its first phase to its last
    std::vector<Duration> gpu;     // waiting for the card
    std::vector<Duration> period;  // from frame to frame, by the world's clock

    std::optional<std::chrono::steady_clock::time_point> main_start;

    // Median, mean, 95th percentile and maximum of the later half of each series: the run has settled by then.
    std::string report() const;
};

// `bounds`: also measures `main`, which is meaningful only if nothing else drives the frames.
void add_frame_times(engine::app::App& app, bool bounds);

}  // namespace brenic
