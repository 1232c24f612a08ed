#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>
#include <limits>
#include <optional>

#include "qv_base/numbers.hpp"

namespace qv_net {

using qv_base::Tick;
using Time = std::uint64_t;  // microseconds since the owner started, from 1; nothing in this library reads a clock

inline constexpr Time second = 1'000'000;
inline constexpr Time no_deadline = std::numeric_limits<Time>::max();

constexpr Time later(Time time, Time by) { return time > no_deadline - by ? no_deadline : time + by; }
constexpr Time since(Time then, Time now) { return now > then ? now - then : 0; }

// How long that many ticks take, rounded down to whole microseconds.
constexpr Time duration_of_ticks(std::uint64_t ticks) { return ticks * second / 60; }

// When tick t of a match is due. Server and clients count alike, or they would drift apart by a tick every few minutes.
constexpr Time tick_time(Time start, Tick tick) { return later(start, duration_of_ticks(tick)); }

// The last tick that is due at `now`; negative before the match starts.
constexpr std::int64_t tick_at(std::int64_t start, std::int64_t now) {
    constexpr std::int64_t far = std::int64_t{1} << 60;
    const auto passed = std::clamp(now, -far, far) - std::clamp(start, -far, far);
    // With the division rounded down, t * 50000 / 3 <= passed is the same as t * 50000 < 3 * (passed + 1).
    const auto limit = 3 * (std::clamp(passed, -far, far) + 1) - 1;
    return limit >= 0 ? limit / 50'000 : -((-limit + 49'999) / 50'000);
}

// How many ticks are due at `now`, and so the number of the next one.
constexpr Tick ticks_due(Time start, Time now, Tick most) {
    if (now < start) return 0;
    const auto due = tick_at(0, static_cast<std::int64_t>(std::min(now - start, Time{1} << 60))) + 1;
    return static_cast<Tick>(std::min<std::int64_t>(due, most));
}

// A client's estimates of the round trip to its server and of the server's clock.
class LinkClock {
  public:
    // An answer to what was sent `round_trip` ago, with the server's time in it. For the last `read_delay` of that it
    // waited to be read.
    void sample(std::uint64_t round_trip, Time server_time, Time now, Time read_delay = 0);

    bool known() const { return !samples_.empty(); }
    std::int64_t server_time(Time now) const { return static_cast<std::int64_t>(now) + offset_; }
    std::int64_t offset() const { return offset_; }
    std::uint32_t network_round_trip() const { return network_round_trip_; }    // the network's share of a round trip
    std::optional<std::uint32_t> median_round_trip() const { return median_; }  // likewise, of the latest five
    std::uint32_t answer_timeout() const;  // nearly all answers are read within this time

  private:
    struct Sample {
        std::uint32_t round_trip = 0;  // on the network
        std::int64_t offset = 0;
    };
    std::deque<Sample> samples_;
    std::int64_t offset_ = 0;
    std::uint32_t smoothed_ = 0;
    std::uint32_t network_round_trip_ = 0;
    std::uint32_t variation_ = 0;
    std::optional<std::uint32_t> median_;
};

}  // namespace qv_net
