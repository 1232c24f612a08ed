#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "qv_match/host.hpp"
#include "qv_net/messages.hpp"
#include "qv_netplay/news.hpp"
#include "qv_sim/state/own_fighter.hpp"
#include "qv_sim/state/seen_fighter.hpp"

namespace qv_netplay {

using qv_match::Host;

struct SeatChange : SeatNews {
    Tick tick = 0;
};

// A client's copy of a match. The local player's fighter runs ahead of the server and obeys at once; when the server
// disagrees, it is corrected smoothly. All others are shown a little late, interpolated between received states.
class Replica {
  public:
    // The host must be built as on the server, and from now on only this may change it.
    Replica(Host& host, SeatNumber seat, std::uint8_t state_interval);

    // Plays one tick with the player's command. Then the host's events are those of this tick, received ones included.
    void predict(Host& host, const sim::Command& command);
    // Once the match is known to be over, plays a last tick with all remaining news. False before and after that.
    bool end(Host& host);
    void take(Host& host, const qv_net::Snapshot& state);
    void take(Host& host, const News& news);

    sim::FighterId own() const { return own_; }
    Tick start_tick() const { return start_tick_; }  // earlier events are part of the match as it was received
    std::uint8_t view_delay() const { return static_cast<std::uint8_t>(delay_); }  // ticks
    Tick shown() const { return shown_; }  // the tick that the others are seen in
    std::vector<SeatChange> seat_news;     // for whoever shows the match; the newest last

    struct Counters {
        std::uint64_t predicted = 0;
        std::uint64_t extrapolated = 0;  // ticks for which no state had arrived in time
        std::uint64_t compared = 0;
        std::uint64_t off = 0;  // by more than five centimetres
        std::uint64_t off_in_contact = 0;
        std::uint64_t snapped = 0;  // corrected at once, by more than a metre
        std::uint64_t refused = 0;  // records and news that made no sense
        float most_off = 0;         // metres
    } counters;

  private:
    struct Sample {
        Tick tick = 0;
        qv_sim::state::SeenFighter seen;
    };
    struct PartnerSample {
        Tick tick = 0;
        qv_sim::state::Partner partner;
    };
    struct Track {
        std::deque<Sample> samples;
        std::deque<Tick> hidden;  // ticks in which the player didn't see it
        std::deque<PartnerSample> partner;
        Tick since = 0;  // its last respawn; nothing older counts
    };
    struct Predicted {
        Tick tick = 0;
        qv_sim::state::OwnFighter own;
        sim::Command command;  // that led there
    };
    struct Turn {
        Tick tick = 0;
        qv_cube::Move move;
    };
    struct Lateness {
        Tick at = 0;
        Tick late = 0;
    };

    // replica.cpp: what the server sends
    void take_fighter(Host& host, Tick tick, qv_net::ByteView record);
    void hide(sim::FighterId fighter, Tick tick);
    bool is_immediate(const AnyNews& news) const;
    void apply(Host& host, const News& news);
    void apply(Host& host, Tick tick, const sim::Event& event);
    void apply(Host& host, Tick tick, const BulletNews& news);
    void apply(const ResultNews& news);
    // The tick in which this copy shows what the others do in `tick`.
    Tick as_shown(Tick tick) const { return qv_base::add_ticks(tick, static_cast<Tick>(delay_)); }
    void carry(sim::Vec3& point, std::initializer_list<sim::Vec3*> directions, const sim::Sim& sim, Tick from) const;
    void carry(qv_sim::state::SeenFighter& seen, const sim::Sim& sim, Tick from) const;
    void carry(sim::Event& event, const sim::Sim& sim, Tick from) const;
    bool turned_since(Tick tick) const { return !turns_.empty() && turns_.back().tick > tick; }

    // prediction.cpp: the copy's own ticks
    void measure_lateness(Tick now, Tick state);
    void adapt_delay(Tick next);
    std::optional<int> wanted_delay() const;
    void show_others(Host& host);
    void show(Host& host, sim::FighterId fighter, const Track& track);
    void compare(Host& host, Tick tick, qv_net::ByteView record);
    void reset_history(Host& host, Tick from);  // the server has moved the player's fighter
    // News has changed the player's fighter: applies the change to its history since then, too.
    void remember_change(const Host& host, Tick from, const qv_sim::state::OwnFighter& before);
    void remember(const Host& host, const sim::Command& command);
    void jump(Host& host, Tick tick, const sim::Jumped& jumped);
    sim::Vec3 heading_at(sim::Sim& sim, Tick tick);
    // The player's fighter moved differently than predicted: replays its commands since then. True when it ends up so
    // far off that it is put there at once.
    bool replay_commands(Host& host, Tick from, qv_sim::movement::Motion motion);

    sim::FighterId own_ = 0;
    Tick start_tick_ = 0;
    int interval_ = 1;
    std::vector<Track> tracks_;  // by fighter
    std::array<std::optional<Predicted>, 256> history_;
    std::vector<News> waiting_;  // until their tick is shown, by tick
    sim::Results results_;
    bool results_ready_ = false;  // the results are complete
    std::deque<Turn> turns_;      // of layers, as the copy carried them out

    std::deque<Lateness> lateness_;
    std::optional<Tick> newest_state_;
    std::optional<Tick> lower_since_;
    Tick raised_at_ = 0, lowered_at_ = 0;
    int delay_ = 2;
    Tick shown_ = 0;

    sim::Vec3 correction_;  // of the player's fighter, still to be applied
    int smoothing_ = 0;     // ticks that it is spread over
    Tick own_since_ = 0;
    std::optional<Tick> astray_since_;  // since when the server has it somewhere else altogether
    Tick last_contact_ = 0;
};

}  // namespace qv_netplay
