#pragma once

#include <chrono>
#include <cstdint>
#include <ctime>
#include <thread>

#include "qv_net/match_clock.hpp"

namespace qv_server {

// Microseconds since the server was created, from 1, and nanoseconds for profiling.
class Clock {
  public:
    // A simulated clock advances only by `wait`, which returns at once; its nanoseconds are the CPU time of this
    // thread.
    enum class Pace : std::uint8_t { Real, Simulated };

    explicit Clock(Pace pace = Pace::Real) : pace_(pace) {}

    qv_net::Time now() const { return pace_ == Pace::Real ? nanoseconds() / 1000 + 1 : simulated_now_; }
    std::uint64_t nanoseconds() const {
        if (pace_ == Pace::Real)
            return static_cast<std::uint64_t>(
                std::chrono::nanoseconds(std::chrono::steady_clock::now() - start_).count());
        timespec used{};
        ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
        return static_cast<std::uint64_t>(used.tv_sec) * 1'000'000'000 + static_cast<std::uint64_t>(used.tv_nsec);
    }
    void wait(qv_net::Time time) {
        if (pace_ == Pace::Simulated)
            simulated_now_ += time;
        else if (time > 0)
            std::this_thread::sleep_for(std::chrono::microseconds(time));
    }

  private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
    Pace pace_;
    qv_net::Time simulated_now_ = 1;
};

}  // namespace qv_server
