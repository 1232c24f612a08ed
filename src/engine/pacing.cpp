#include "engine/pacing.hpp"

#include <thread>

namespace engine {

void Pacing::wait(std::uint32_t frames_a_second) {
    using std::chrono::steady_clock;
    if (frames_a_second == 0) {
        next_.reset();
        return;
    }
    // Sleep may last a little too long; the rest of the wait is spent awake.
    constexpr std::chrono::microseconds awake{500};
    const std::chrono::nanoseconds period{1'000'000'000 / frames_a_second};
    if (!next_ || *next_ <= steady_clock::now()) {
        next_ = steady_clock::now() + period;
        return;
    }
    std::this_thread::sleep_until(*next_ - awake);
    while (steady_clock::now() < *next_) std::this_thread::yield();
    *next_ += period;
}

}  // namespace engine
