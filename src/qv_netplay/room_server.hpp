#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <system_error>
#include <vector>

#include "qv_match/rules.hpp"
#include "qv_net/deadlines.hpp"
#include "qv_netplay/authority.hpp"
#include "qv_netplay/match_build.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_netplay/server_lines.hpp"
#include "qv_netplay/transport.hpp"

namespace qv_netplay {

struct RoomServerSettings {
    RuleSet rules;
    qv_net::ServerSettings net;
    std::size_t max_matches = 64;      // including those that have just ended
    Time linger = 3 * qv_net::second;  // after the end, while players still see it
    RoomGame defaults;                 // for what a room leaves unset
    Pilot bots = Pilot::Normal;
    std::optional<std::uint8_t> input_delay;  // the same lead for everybody, in ticks
    bool visibility = true;                   // players are told only what they may see
};

// A whole server: connections, rooms, and the matches in them. Its owner calls `step` whenever something is due or has
// arrived; nothing in it blocks.
class RoomServer {
  public:
    // Without workers a match is built at once, and all others wait for it.
    RoomServer(const RoomServerSettings& settings, Transport& transport, Workers* workers = nullptr);

    // An error means that the transport no longer works.
    std::error_code step(Time now);
    Time next_deadline() const;
    void say_goodbye();

    const RoomServerSettings& settings() const { return settings_; }
    const qv_net::Server& net() const { return net_; }
    std::size_t matches() const { return matches_.size(); }
    std::size_t matches_without_room() const;
    const Host* match(RoomCode room) const;

    std::vector<ServerEvent> events;
    std::function<Time()> clock;                 // the actual time; without it that of the step counts
    std::function<std::uint64_t()> nanoseconds;  // for profiling; without it all durations are 0

    struct Counters {
        std::uint64_t matches_started = 0, matches_ended = 0;
        std::uint64_t ticks = 0, late_ticks = 0;
        std::uint64_t last_tick_ns = 0, longest_tick_ns = 0, all_ticks_ns = 0;
        std::uint64_t longest_step_ns = 0;
        Time most_late = 0;
        std::uint64_t received = 0, received_bytes = 0;
        Authority::Counters told;
    } counters;

    // Every single measurement; only collected while this is set.
    struct Samples {
        std::vector<std::uint32_t> tick_ns, step_ns, late_us;
    };
    std::optional<Samples> samples;

  private:
    struct RoomMatch {
        MatchBuild build;
        std::optional<Host> host;
        std::optional<Time> ended_at;
        Authority authority;
        RoomGame game;
        Pilot bots{};
        std::vector<std::pair<SeatNumber, std::string>> names;  // that players chose
        std::uint64_t seed = 0;
        std::size_t players = 0, bot_seats = 0;
        std::uint64_t to_bots = 0, returned = 0;
    };
    struct KnownRoom {
        std::vector<qv_net::RoomMember> members;
        SeatNumber owner = 0;
        std::string unplayable;  // why, as last reported
    };

    std::error_code receive(Time now);
    void send();
    void watch_rooms();
    void watch_room(RoomCode code, const qv_net::Room& room);
    void handle_net_events(Time now);
    void attempt(RoomCode code, void (RoomServer::*work)(RoomCode, Time), Time now);
    void start_match(RoomCode code, Time now);
    void advance(RoomCode code, Time now);
    bool play_ticks(RoomCode code, RoomMatch& match, const qv_net::RoomMatch& started, Time now);
    void play_tick(RoomCode code, RoomMatch& match, const qv_net::RoomMatch& started, Time now);
    void seat_players(RoomCode code, RoomMatch& match);
    void schedule(RoomCode code, Time now);
    void finish(RoomCode code);
    void count(Authority& authority);
    std::uint64_t profiling_time() const { return nanoseconds ? nanoseconds() : 0; }

    RoomServerSettings settings_;
    Transport& transport_;
    Workers* workers_;
    qv_net::Server net_;
    std::uint64_t seeds_;  // of matches whose room asks for none
    std::optional<std::uint64_t> seen_changes_;
    std::map<RoomCode, KnownRoom> known_;
    std::map<RoomCode, RoomMatch> matches_;
    qv_net::Deadlines<RoomCode> deadlines_;
};

}  // namespace qv_netplay
