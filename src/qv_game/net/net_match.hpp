#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "qv_netplay/autopilot.hpp"
#include "qv_netplay/player.hpp"
#include "qv_show/played_tape.hpp"

namespace qv_game {

enum class LinkKind : std::uint8_t { round_trip, silent, returning };
struct LinkState {
    LinkKind kind{};
    std::uint64_t amount = 0;  // milliseconds of the round trip; seconds since the link was lost
};

// A connection of the session, with what is played over it.
struct NetPlay {
    qv_netplay::Player player;
    std::optional<qv_netplay::Autopilot> autopilot = {};  // plays for the player
    qv_show::PlayedTape tape = {};
    qv_net::Time now = 0;
    qv_net::Time heard_at = 0;            // the last datagram
    std::optional<qv_net::Time> lost_at;  // while the client tries to come back
};

// What a battle reads of the session's match. The session plays it; the battle shows it.
struct NetMatch {
    std::shared_ptr<NetPlay> play;

    const qv_match::Host* host() const { return play ? play->player.match() : nullptr; }
    const qv_sim::sim::Sim* sim() const { return host() ? &host()->sim : nullptr; }
    qv_sim::sim::FighterId own() const { return play->player.replica()->own(); }
    void watch(qv_sim::sim::FighterId fighter) const { play->player.watched = fighter.value; }

    bool taken_up() const;  // in its midst, by who comes back to it
    LinkState link() const;
    std::optional<float> countdown() const;  // seconds until it begins
};

}  // namespace qv_game
