#pragma once

#include <algorithm>
#include <deque>
#include <optional>
#include <vector>

#include "qv_net/command_ring.hpp"
#include "qv_net/delivery.hpp"
#include "qv_net/messages.hpp"

namespace qv_net {

struct TimelineSettings {
    std::uint32_t ticks_per_input = 1;
    std::uint32_t redundancy = 3;  // the least number of datagrams that carry each command
    Tick max_tick = 108'000;
};

// How many ticks ahead of the server a client stamps its commands, so that they are there when their tick is played,
// but no more than the connection needs, as players feel every tick of it. Each state from the server says how early
// they came.
class LeadControl {
  public:
    static constexpr int least = 2, most = 60;

    void restart(int lead, bool settled, Time now);
    int lead() const { return lead_; }

    // Until states arrive, the lead follows from the round trip alone.
    void approach(int target, Time now);

    struct State {
        Time arrived = 0;  // it may be read much later
        Tick tick = 0;
        Tick base = 0;
        bool missed = false;  // the server has played ticks without a command since the previous state
        Time interval = 0;    // between states
        Time round_trip = 0;
        Time input_interval = 0;
        int stride = 1;             // ticks that are stamped at once
        std::int64_t estimate = 0;  // of the server's tick when it arrived
    };
    void feed(const State& state, Time now);

  private:
    struct Change {
        Time at = 0;
        int by = 0;
    };
    struct Slack {
        Time at = 0;
        std::int64_t ticks = 0;
    };
    void change(int by, Time now);

    int lead_ = least;
    bool settled_ = false;
    std::optional<Time> last_state_at_;
    std::optional<Tick> stalled_until_;  // states that were held up on the way say nothing about the lead
    Time last_change_at_ = 0;
    Time window_start_ = 0;
    std::deque<Change> changes_;
    std::deque<Slack> window_;
    std::deque<std::int64_t> last_slacks_;
};

// A client's side of a match: the commands that it sends, and what it receives, put in order.
class Timeline {
  public:
    Timeline(const TimelineSettings& settings, const MatchStart& start, const LinkClock& clock, Time now);

    const MatchStart& start() const { return start_; }
    // The player has returned to the seat, and the match goes on.
    void resume(const MatchStart& start, const LinkClock& clock, Time now);

    std::int64_t server_tick(const LinkClock& clock, Time now) const;
    Tick stamped() const { return stamped_; }  // the first tick that has no command yet
    const Command* command(Tick tick) const { return commands_.at(tick); }
    // Far too many ticks have a command, as the clock was wrong until now. They can't be taken back.
    bool is_ahead(const LinkClock& clock, Time now) const;

    // Gives `command` to the ticks that have become due and returns their number. Single presses go to the first.
    int stamp(const Command& command, const LinkClock& clock, Time now);
    bool input_due(Time now) const;
    Time next_deadline(const LinkClock& clock, Time now) const;
    Input pack(const Report& report, const LinkClock& clock, Time now);
    // How many times each Input is sent. At a low frame rate the next one comes too late to repeat its commands.
    int copies() const { return std::min(stride_, static_cast<int>(settings_.redundancy)); }

    // False for a state that is old, or can't be one of this match.
    bool accept(const Snapshot& state, const LinkClock& clock, Time now, Time read_delay = 0);

    NewsInbox news;
    ParcelInbox parcels;

  private:
    void restart(const LinkClock& clock, Time now);
    std::optional<int> lead_by_round_trip(const LinkClock& clock) const;
    void measure_stride(std::int64_t tick);
    // At a low frame rate the commands of one frame have to last until the next.
    int ahead() const { return lead_.lead() + stride_ - 1; }

    TimelineSettings settings_;
    MatchStart start_;
    LeadControl lead_;
    int stride_ = 1;  // ticks from frame to frame, as a rule
    std::deque<std::int64_t> frame_ticks_;
    std::int64_t stride_fell_at_ = 0;
    CommandRing commands_;
    Tick stamped_ = 0;
    Tick sent_ = 0;
    Tick server_base_ = 0;  // the server has all commands before this tick
    Time server_base_at_ = 0;
    Time last_input_at_ = 0;
    Time last_old_run_at_ = 0;

    std::optional<Tick> state_tick_;
    std::uint8_t state_parts_ = 0;
    std::optional<std::uint32_t> missed_;
};

}  // namespace qv_net
