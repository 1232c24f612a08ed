#include "qv_game/benchmark.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <numeric>
#include <utility>

namespace qv_game {

namespace {

constexpr std::string_view whole_frame = "whole frame";

}  // namespace

void Benchmark::add(std::string_view part, std::chrono::nanoseconds time) {
    if (!frame_.contains(part) && !times_.contains(part)) order_.push_back(part);
    frame_[part] += std::chrono::duration<float, std::milli>(time).count();
}

bool Benchmark::end_frame(float seconds) {
    const auto now = std::chrono::steady_clock::now();
    add(whole_frame, now - std::exchange(frame_began_, now));
    passed_ += seconds;
    if (passed_ > warm_up)
        for (const auto& [part, time] : frame_) times_[part].push_back(time);
    for (auto& [part, time] : frame_) time = 0;
    return passed_ > warm_up + static_cast<float>(seconds_);
}

std::string Benchmark::table() const {
    std::string text = fmt::format("{:<20}{:>10}{:>10}{:>10}  ms\n", "part of the frame", "median", "99 %", "most");
    for (const std::string_view part : order_) {
        const auto found = times_.find(part);
        if (found == times_.end()) continue;
        std::vector<float> times = found->second;
        std::ranges::sort(times);
        text += fmt::format("{:<20}{:>10.3f}{:>10.3f}{:>10.3f}\n", part, times[times.size() / 2],
                            times[times.size() * 99 / 100], times.back());
    }
    const auto whole = times_.find(whole_frame);
    if (whole == times_.end()) return text;
    const float all = std::accumulate(whole->second.begin(), whole->second.end(), 0.0f);
    return text + fmt::format("{:.1f} frames a second\n", static_cast<float>(whole->second.size()) * 1000 / all);
}

}  // namespace qv_game
