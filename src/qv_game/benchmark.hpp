#pragma once

#include <chrono>
#include <map>
#include <string_view>
#include <vector>

#include "engine/app/app.hpp"

namespace qv_game {

// How much main-thread time each part of a match's frames takes. A resource that only benchmark runs have.
class Benchmark {
  public:
    explicit Benchmark(std::uint32_t seconds) : seconds_(seconds) {}

    void add(std::string_view part, std::chrono::nanoseconds time);
    // At the end of each frame; true when all has been measured.
    bool end_frame(float seconds);
    // The times of each part, and the frame rate.
    std::string table() const;

  private:
    static constexpr float warm_up = 3;

    std::uint32_t seconds_ = 0;
    float passed_ = 0;
    std::chrono::steady_clock::time_point frame_began_ = std::chrono::steady_clock::now();
    std::vector<std::string_view> order_;
    std::map<std::string_view, std::vector<float>> times_;  // milliseconds
    std::map<std::string_view, float> frame_;               // of this frame, in which a step may run several times
};

}  // namespace qv_game
