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

// A whole client without window and socket: the connection, and the match that is played over it.
class Player {
  public:
    // Without workers a match is built at once, and the caller waits for it.
    Player(const qv_net::ClientSettings& settings, const RuleSet& rules, Time now, Workers* workers = nullptr);

    void receive(Time now, const Address& from, qv_net::ByteView bytes, Time lay_here = 0) {
        link.receive(now, from, bytes, lay_here);
    }
    // One frame. The command counts for the ticks that have become due, which it returns the number of: with none, the
    // single presses in it are still to be given again. `on_tick` is called after each tick that the copy made.
    int frame(Time now, const sim::Command& command, const std::function<void()>& on_tick = {});

    // The match as the player knows it; none before the first is built. It stays when it is over, until the next.
    Host* match() { return host_ ? &*host_ : nullptr; }
    const Host* match() const { return host_ ? &*host_ : nullptr; }
    // The seat is the player's again, the match as it is now still on its way.
    bool awaits_state() const { return awaits_state_; }
    const Replica* replica() const { return replica_ ? &*replica_ : nullptr; }
    std::optional<Tick> stands_at;  // for pictures: the copy goes no further, whatever the server tells
    std::uint8_t watched = 255;     // the fighter whose eyes one looks through when the own one is dead

    qv_net::Client link;
    // What the owner has to know of the link; what concerns the match alone is taken care of.
    std::deque<qv_net::ClientEvent> events;
    std::string refused;  // why the match can't be played here

  private:
    using Told = std::variant<qv_net::News, qv_net::Snapshot>;

    void hear(qv_net::ClientEvent& event, Time now);
    void begin(const qv_net::MatchStart& start);
    void build();
    void take_up(const qv_net::SavedState& state);
    bool stands() const;
    void take(const Told& told);
    void leave_match();
    int play(const std::function<void()>& on_tick);

    RuleSet rules_;
    Workers* workers_;
    std::optional<qv_net::MatchStart> start_;
    qv_match::MatchSpec spec_;
    MatchBuild build_;
    std::optional<Host> host_;
    std::optional<Replica> replica_;
    std::optional<qv_net::SavedState> saved_;  // waits for the host
    bool awaits_state_ = false;                // the match as it is now is on its way
    std::vector<Told> held_back_;              // for the copy that is not there yet
};

}  // namespace qv_netplay
