#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "qv_match/rules.hpp"
#include "qv_net/client.hpp"
#include "qv_netplay/match_build.hpp"
#include "qv_netplay/replica.hpp"

namespace qv_netplay {

using qv_match::RuleSet;
using qv_net::Address;
using qv_net::Time;

// A whole client without a window or a socket: the connection, and the match that is played over it.
class Player {
  public:
    // Without workers a match is built at once, and the caller waits for it.
    Player(const qv_net::ClientSettings& settings, const RuleSet& rules, Time now, Workers* workers = nullptr);

    void receive(Time now, const Address& from, qv_net::ByteView bytes, Time read_delay = 0) {
        link.receive(now, from, bytes, read_delay);
    }
    // Runs one frame. The command applies to the ticks that have become due, and their number is returned: if it is 0,
    // single presses in the command have to be passed again next time. `on_tick` is called after each tick that the
    // copy played.
    int frame(Time now, const sim::Command& command, const std::function<void()>& on_tick = {});

    // The match as the player knows it; none before the first is built. It stays after its end, until the next one.
    Host* match() { return host_ ? &*host_ : nullptr; }
    const Host* match() const { return host_ ? &*host_ : nullptr; }
    // The one before it with its results, while the next one is being built.
    const Host* last_match() const { return last_ ? &*last_ : nullptr; }
    // The player has the seat back, but the current match is still on its way.
    bool awaits_state() const { return awaits_state_; }
    const Replica* replica() const { return replica_ ? &*replica_ : nullptr; }
    std::optional<Tick> freeze_tick;  // for screenshots: the copy stops at this tick, whatever the server sends
    std::uint8_t watched = 255;       // the fighter that a dead player spectates

    qv_net::Client link;
    // Events of the link for the owner to handle. Those that concern the match alone have been dealt with.
    std::deque<qv_net::ClientEvent> events;
    std::string refused;  // why the match can't be played here

  private:
    using ServerUpdate = std::variant<qv_net::News, qv_net::Snapshot>;

    void hear(qv_net::ClientEvent& event, Time now);
    void begin(const qv_net::MatchStart& start);
    void build();
    void restore_match(const qv_net::SavedState& state);
    bool is_frozen() const;
    void take(const ServerUpdate& update);
    void leave_match();
    int play(const std::function<void()>& on_tick);

    RuleSet rules_;
    Workers* workers_;
    std::optional<qv_net::MatchStart> start_;
    qv_match::MatchSpec spec_;
    MatchBuild build_;
    std::optional<Host> host_, last_;
    std::optional<Replica> replica_;
    std::optional<qv_net::SavedState> saved_;  // waits for the host
    bool awaits_state_ = false;                // the current match is on its way
    std::vector<ServerUpdate> held_back_;      // until there is a copy that can take them
};

}  // namespace qv_netplay
