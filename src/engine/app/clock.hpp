#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

namespace engine::app {

using Nanoseconds = std::chrono::nanoseconds;

// The time of the world, in whole nanoseconds, so that long runs stay exact. A resource.
struct Clock {
    Nanoseconds delta{0};    // since the frame before
    Nanoseconds passed{0};   // the same in real time, uncapped, even while the world's time stands still
    Nanoseconds elapsed{0};  // since the first frame
    std::uint64_t frame = 0;

    Nanoseconds step{16'666'667};  // of the fixed updates
    Nanoseconds due{0};            // time that no fixed update has used yet

    // Overrides the next frame's delta; none: real time.
    std::optional<Nanoseconds> next_delta;
    // After a pause the world goes on from there and doesn't catch up.
    Nanoseconds longest_delta{250'000'000};

    float seconds() const { return std::chrono::duration<float>(delta).count(); }
    // How far time has advanced from the last fixed update to the next, 0 to 1.
    float overstep() const { return static_cast<float>(due.count()) / static_cast<float>(step.count()); }
};

void advance(Clock& clock, Nanoseconds really_passed);

}  // namespace engine::app
