#include "engine/pacing.hpp"

#include <algorithm>
#include <thread>

namespace engine {

void Pacing::wait(double frames_per_second) {
    using std::chrono::steady_clock;
    if (frames_per_second <= 0) {
        next_.reset();
        return;
    }
    // Sleeping may take a little too long, so the last part is a busy wait.
    constexpr std::chrono::microseconds awake{500};
    const std::chrono::nanoseconds period{static_cast<std::int64_t>(1e9 / frames_per_second)};
    if (!next_ || *next_ <= steady_clock::now()) {
        next_ = steady_clock::now() + period;
        return;
    }
    std::this_thread::sleep_until(*next_ - awake);
    while (steady_clock::now() < *next_) std::this_thread::yield();
    *next_ += period;
}

std::chrono::nanoseconds Pacing::left() const {
    using namespace std::chrono;
    return next_ ? std::max<nanoseconds>(*next_ - steady_clock::now(), 0ns) : 0ns;
}

}  // namespace engine
