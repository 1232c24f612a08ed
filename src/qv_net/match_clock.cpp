#include "qv_net/match_clock.hpp"

#include <array>

namespace qv_net {

using qv_base::saturate;

namespace {

constexpr std::size_t kept = 16, newest = 5;

}  // namespace

void LinkClock::sample(std::uint64_t round_trip, Time server_time, Time now, Time read_delay) {
    constexpr __int128 far = __int128{1} << 62;  // the server may claim any time
    const auto trip = saturate<std::uint32_t>(round_trip);
    const auto waited = std::min(trip, saturate<std::uint32_t>(read_delay));
    const auto way = trip - waited;
    const auto offset =
        std::clamp(static_cast<__int128>(server_time) + way / 2 + waited - static_cast<__int128>(now), -far, far);

    const auto smooth = [](std::uint64_t so_far, std::uint64_t latest) {
        return static_cast<std::uint32_t>((7 * so_far + latest) / 8);
    };

    // Answers disagree that much if a machine slept in between and its clock stood still, or if the older ones were
    // slow. In both cases only the new one counts.
    const auto apart = offset > offset_ ? offset - offset_ : offset_ - offset;
    if (apart > __int128{trip} + second / 10) samples_.clear();

    const bool first = samples_.empty();
    samples_.push_back({way, static_cast<std::int64_t>(offset)});
    if (samples_.size() > kept) samples_.pop_front();
    std::array<std::uint32_t, newest> trips{};
    const auto count = std::min(samples_.size(), newest);
    for (std::size_t i = 0; i < count; ++i) trips[i] = samples_[samples_.size() - 1 - i].round_trip;
    std::sort(trips.begin(), trips.begin() + count);
    median_ = trips[count / 2];

    // Slow answers say little about the clock, so the newest of the quick ones counts.
    const auto quickest = std::ranges::min(samples_, {}, &Sample::round_trip).round_trip;
    const auto limit = std::uint64_t{quickest} + std::max<std::uint32_t>(quickest / 8, 1000);
    for (const auto& sample : samples_)
        if (sample.round_trip <= limit) offset_ = sample.offset;

    if (first) {
        smoothed_ = trip;
        network_round_trip_ = way;
        variation_ = trip / 2;
        return;
    }
    const std::uint64_t error = smoothed_ > trip ? smoothed_ - trip : trip - smoothed_;
    variation_ = static_cast<std::uint32_t>((3 * std::uint64_t{variation_} + error) / 4);
    smoothed_ = smooth(smoothed_, trip);
    network_round_trip_ = smooth(network_round_trip_, way);
}

std::uint32_t LinkClock::answer_timeout() const {
    return saturate<std::uint32_t>(std::uint64_t{smoothed_} + 2 * std::uint64_t{variation_});
}

}  // namespace qv_net
