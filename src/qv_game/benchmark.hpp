#pragma once

#include <chrono>
#include <map>
#include <string_view>
#include <vector>

#include "engine/app/app.hpp"

namespace qv_game {

// What the frames of a match cost the main thread, part by part. A resource of runs that measure.
class Benchmark {
  public:
    explicit Benchmark(std::uint32_t seconds) : seconds_(seconds) {}

    void add(std::string_view part, std::chrono::nanoseconds time);
    // At the end of each frame; true when all has been measured.
    bool end_frame(float seconds);
    // With how many frames a second there were.
    std::string table() const;

  private:
    static constexpr float warm_up = 3;

    std::uint32_t seconds_ = 0;
    float passed_ = 0;
    std::chrono::steady_clock::time_point frame_began_ = std::chrono::steady_clock::now();
    std::vector<std::string_view> order_;
    std::map<std::string_view, std::vector<float>> times_;  // milliseconds
    std::map<std::string_view, float> frame_;               // of this frame, whose steps may run several times
};

}  // namespace qv_game
