#pragma once

#include <chrono>
#include <optional>

namespace engine {

// Limits the frame rate. Late frames are not caught up.
class Pacing {
  public:
    void wait(double frames_per_second);    // 0: no limit
    std::chrono::nanoseconds left() const;  // until the next frame may begin

  private:
    std::optional<std::chrono::steady_clock::time_point> next_;
};

}  // namespace engine
