#include "qv_net/timeline.hpp"

#include <algorithm>
#include <array>
#include <numeric>

namespace qv_net {
namespace {

constexpr Time tick_duration = duration_of_ticks(1);
constexpr Time longest_input_interval = 100'000;
constexpr std::size_t input_header_bytes = 19;  // an Input without its runs, at its longest
constexpr std::size_t run_header_bytes = 10;    // likewise the start and length of a run
constexpr std::int64_t furthest_state = 60;     // ticks that a state may be ahead of our estimate
constexpr Tick longest_stride = 60;             // nobody plays at less than a frame a second

std::uint32_t at_least_one(std::uint32_t number) { return std::max<std::uint32_t>(number, 1); }

}  // namespace

// --- The lead ---

void LeadControl::restart(int lead, bool settled, Time now) {
    *this = {};
    lead_ = std::clamp(lead, least, most);
    settled_ = settled;
    last_change_at_ = window_start_ = now;
}

void LeadControl::approach(int target, Time now) {
    if (settled_ || last_state_at_) return;
    if (lead_ == target)
        settled_ = true;
    else
        change(target > lead_ ? 1 : -1, now);
}

void LeadControl::feed(const State& state, Time now) {
    constexpr int ample = 6, enough = 3;
    const bool held_up = last_state_at_ && since(*last_state_at_, state.arrived) > 3 * state.interval;
    last_state_at_ = state.arrived;
    if (held_up) {
        stalled_until_ = static_cast<Tick>(std::clamp<std::int64_t>(state.estimate, 0, qv_base::never));
        window_.clear();
        last_slacks_.clear();
        window_start_ = state.arrived;
        return;
    }
    if (stalled_until_ && state.tick < *stalled_until_) return;
    stalled_until_.reset();

    // Commands stamped with the lead of a moment ago are still on their way.
    while (!changes_.empty() && since(changes_.front().at, state.arrived) >= state.round_trip + state.input_interval)
        changes_.pop_front();
    const int recent =
        std::accumulate(changes_.begin(), changes_.end(), 0, [](int sum, const Change& c) { return sum + c.by; });

    const auto slack = std::int64_t{state.base} - state.tick - 1 + recent;
    window_.push_back({state.arrived, slack});
    while (since(window_.front().at, state.arrived) > second) window_.pop_front();
    last_slacks_.push_back(slack);
    if (last_slacks_.size() > 3) last_slacks_.pop_front();

    if (state.missed || slack <= 0) {
        if (since(last_change_at_, state.arrived) >= state.round_trip + state.interval) change(1, now);
        return;
    }
    const bool far_too_early = last_slacks_.size() == 3 && std::ranges::min(last_slacks_) >= ample + state.stride - 1;
    const bool always_early =
        since(window_start_, state.arrived) >= second && std::ranges::min(window_, {}, &Slack::ticks).ticks >= enough;
    if (far_too_early || always_early) change(-1, now);
}

void LeadControl::change(int by, Time now) {
    const int lead = std::clamp(lead_ + by, least, most);
    if (lead == lead_) return;
    lead_ = lead;
    last_change_at_ = window_start_ = now;
    changes_.push_back({now, by});
    window_.clear();
    for (auto& slack : last_slacks_) slack += by;
}

// --- The timeline ---

Timeline::Timeline(const TimelineSettings& settings, const MatchStart& start, const LinkClock& clock, Time now)
    : news(start.first_event), settings_(settings), start_(start) {
    restart(clock, now);
}

void Timeline::resume(const MatchStart& start, const LinkClock& clock, Time now) {
    start_ = start;
    news.skip_to(start.first_event);
    restart(clock, now);
}

void Timeline::restart(const LinkClock& clock, Time now) {
    commands_.clear();
    stamped_ = sent_ = server_base_ = start_.first_tick;
    if (stamped_ > 0) commands_.put(stamped_ - 1, {});
    server_base_at_ = last_old_run_at_ = now;
    last_input_at_ = 0;
    missed_.reset();
    const auto lead = lead_by_round_trip(clock);
    lead_.restart(lead.value_or(start_.lead), lead.has_value(), now);
}

std::optional<int> Timeline::lead_by_round_trip(const LinkClock& clock) const {
    const auto median_round_trip = clock.median_round_trip();
    if (!median_round_trip) return std::nullopt;
    const auto way = at_least_one(settings_.ticks_per_input) * tick_duration + *median_round_trip / 2;
    return static_cast<int>(std::min<Time>((way + tick_duration - 1) / tick_duration + 2, LeadControl::most));
}

std::int64_t Timeline::server_tick(const LinkClock& clock, Time now) const {
    return tick_at(static_cast<std::int64_t>(start_.start_time), clock.server_time(now));
}

void Timeline::measure_stride(std::int64_t tick) {
    constexpr std::size_t frame_count = 6;
    constexpr std::int64_t falls_every = 10;  // ticks
    frame_ticks_.push_back(tick);
    if (frame_ticks_.size() < frame_count) return;
    std::array<std::int64_t, frame_count - 1> strides{};
    for (std::size_t i = 0; i < strides.size(); ++i) strides[i] = frame_ticks_[i + 1] - frame_ticks_[i];
    frame_ticks_.pop_front();
    std::ranges::sort(strides);
    const auto usual = static_cast<int>(std::clamp<std::int64_t>(strides[strides.size() / 2], 1, longest_stride));
    if (usual > stride_) stride_ = usual;
    if (usual >= stride_ || tick < stride_fell_at_ + falls_every) return;
    --stride_;  // one by one, as each makes the local match pause for a tick
    stride_fell_at_ = tick;
}

int Timeline::stamp(const Command& command, const LinkClock& clock, Time now) {
    if (const auto target = lead_by_round_trip(clock)) lead_.approach(*target, now);
    const auto tick = server_tick(clock, now);
    measure_stride(tick);
    const auto end = std::min<std::int64_t>(tick + ahead() + 1, settings_.max_tick);
    const Command repeated = held(command);
    int ticks = 0;
    for (; stamped_ < end; ++stamped_) commands_.put(stamped_, ticks++ == 0 ? command : repeated);
    return ticks;
}

bool Timeline::is_ahead(const LinkClock& clock, Time now) const {
    constexpr std::int64_t too_far = 120;
    return stamped_ > start_.first_tick && stamped_ > server_tick(clock, now) + ahead() + too_far;
}

bool Timeline::input_due(Time now) const {
    return stamped_ - sent_ >= at_least_one(settings_.ticks_per_input) ||
           since(last_input_at_, now) >= longest_input_interval;
}

Time Timeline::next_deadline(const LinkClock& clock, Time now) const {
    const auto input = last_input_at_ + longest_input_interval;
    if (stamped_ >= settings_.max_tick) return input;
    const auto tick = static_cast<std::int64_t>(stamped_) - ahead();
    const auto due = static_cast<std::int64_t>(start_.start_time) + tick * 50'000 / 3 - clock.offset();
    const auto stamping = due > static_cast<std::int64_t>(now) ? static_cast<Time>(due) : now;
    return std::min(input, stamping);
}

Input Timeline::pack(const Report& report, const LinkClock& clock, Time now) {
    const auto per_input = at_least_one(settings_.ticks_per_input);
    const Tick oldest = stamped_ > CommandRing::size ? stamped_ - CommandRing::size + 1 : 0;
    const Tick base = std::clamp(server_base_, oldest, stamped_);
    const Tick unsent = std::min<Tick>(stamped_ - sent_, longest_stride);
    const Tick window = std::max(per_input * at_least_one(settings_.redundancy), unsent);
    const Tick recent = std::max(stamped_ > window ? stamped_ - window : 0, base);

    Input input{start_.match, report, news.next(), base, {}};
    std::size_t left = most_datagram_bytes - input_header_bytes;
    const auto add_run = [&](Tick from, Tick to) {
        if (from >= to || left < run_header_bytes) return;
        left -= run_header_bytes;
        CommandRun run{.first = from};
        const Command* before = base > 0 ? commands_.at(base - 1) : nullptr;
        const Command nothing;
        if (!before) before = &nothing;
        for (Tick tick = from; tick < to; ++tick) {
            const auto size = run.commands.size();
            write_command(run.commands, *before, *commands_.at(tick));
            if (run.commands.size() > left) {
                run.commands.resize(size);
                break;
            }
            before = commands_.at(tick);
            ++run.count;
        }
        left -= run.commands.size();
        if (run.count > 0) input.runs.push_back(std::move(run));
    };
    add_run(recent, stamped_);

    // If the server still lacks commands after the time that an answer takes, every datagram with them was lost.
    const auto answer_timeout = per_input * tick_duration + std::max<Time>(clock.answer_timeout(), 30'000);
    if (base < recent && since(std::max(server_base_at_, last_old_run_at_), now) >= answer_timeout) {
        add_run(base, recent);
        if (input.runs.size() == 2) std::swap(input.runs[0], input.runs[1]);
        last_old_run_at_ = now;
    }
    sent_ = stamped_;
    last_input_at_ = now;
    return input;
}

bool Timeline::accept(const Snapshot& state, const LinkClock& clock, Time now, Time read_delay) {
    const auto estimate = server_tick(clock, now);
    const bool possible = state.match == start_.match && state.tick < settings_.max_tick &&
                          state.tick <= estimate + furthest_state && state.base <= stamped_ &&
                          (!state.taken || *state.taken < stamped_);
    if (!possible) return false;

    const auto part = static_cast<std::uint8_t>(1 << state.part);
    const bool same_tick = state_tick_ == state.tick;
    if (state_tick_ && (state.tick < *state_tick_ || (same_tick && state_parts_ & part))) return false;
    if (missed_ && state.missed < *missed_) return false;

    state_parts_ = same_tick ? static_cast<std::uint8_t>(state_parts_ | part) : part;
    state_tick_ = state.tick;
    if (state.base > server_base_) {
        server_base_ = state.base;
        server_base_at_ = now;
    }
    const bool missed = missed_ && state.missed > *missed_;
    missed_ = state.missed;
    if (same_tick) return true;

    const Time arrived = now - std::min(read_delay, now);
    lead_.feed({.arrived = arrived,
                .tick = state.tick,
                .base = state.base,
                .missed = missed,
                .interval = duration_of_ticks(start_.state_interval),
                .round_trip = clock.median_round_trip().value_or(0),
                .input_interval = duration_of_ticks(at_least_one(settings_.ticks_per_input)),
                .stride = stride_,
                .estimate = server_tick(clock, arrived)},
               now);
    return true;
}

}  // namespace qv_net
