#include "qv_show/played_tape.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show {
namespace {

constexpr std::size_t most_frames = 8;
constexpr double margin = 0.25;       // ticks that playback stays behind the most delayed arrival of the window
constexpr double window = 90;         // ticks for which arrivals are remembered
constexpr double furthest_jump = 20;  // ticks of the match in one frame; after more, playback restarts
constexpr double most_behind = 6;
constexpr double faster = 0.06, slower = 0.1;  // how much the pace may change, as shares

}  // namespace

void PlayedTape::push(const TapeFrame& frame) {
    if (!frames_.empty() && frame.tick < frames_.back().tick) frames_.clear();
    if (!frames_.empty() && frame.tick == frames_.back().tick) frames_.pop_back();
    frames_.push_back(frame);
    if (frames_.size() > most_frames) frames_.pop_front();
}

void PlayedTape::restart() {
    offset_ = frames_.back().tick - 1.0 - margin - time_;
    slacks_.clear();
    fresh_ = false;
}

void PlayedTape::advance(float seconds) {
    if (frames_.empty()) return;
    const double step = std::isfinite(seconds) && seconds > 0 ? 60.0 * static_cast<double>(seconds) : 0;
    time_ += step;
    const Tick newest = frames_.back().tick;
    if (fresh_ || newest < last_ || newest - last_ > furthest_jump) restart();
    last_ = newest;

    slacks_.push_back({time_, newest - 1.0 - time_});
    while (slacks_.front().at < time_ - window) slacks_.pop_front();
    const double wanted = std::ranges::min(slacks_, {}, &Slack::ticks).ticks - margin;
    const double share = 1 - std::exp(-step / 20);
    offset_ += std::clamp((wanted - offset_) * share, -slower * step, faster * step);

    if (shown_tick() > newest) offset_ = newest - time_;
    if (newest - shown_tick() > most_behind) restart();
}

void PlayedTape::show(TapeFrame& shown) const {
    const double tick = shown_tick();
    const auto after = std::ranges::find_if(frames_, [=](const TapeFrame& frame) { return frame.tick > tick; });
    if (after == frames_.end() || after == frames_.begin()) {
        shown = after == frames_.end() ? frames_.back() : frames_.front();
        return;
    }
    const auto before = std::prev(after);
    blend(*before, *after, static_cast<float>((tick - before->tick) / (after->tick - before->tick)), shown);
}

}  // namespace qv_show
