#pragma once

#include <chrono>
#include <cstdint>

#include "qv_net/match_clock.hpp"

namespace qv_server {

// Microseconds since the server was made, from 1.
class Clock {
  public:
    qv_net::Time now() const { return nanoseconds() / 1000 + 1; }
    std::uint64_t nanoseconds() const {
        return static_cast<std::uint64_t>(std::chrono::nanoseconds(std::chrono::steady_clock::now() - start_).count());
    }

  private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace qv_server
