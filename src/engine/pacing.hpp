#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

namespace engine {

// Holds frames back to a limit. A late frame starts the next period from its own start.
class Pacing {
  public:
    void wait(std::uint32_t frames_a_second);  // 0: no limit

  private:
    std::optional<std::chrono::steady_clock::time_point> next_;
};

}  // namespace engine
