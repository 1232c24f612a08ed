#pragma once

#include <optional>

#include "qv_netplay/autopilot.hpp"
#include "qv_netplay/player.hpp"
#include "qv_show/played_tape.hpp"

namespace qv_game {

// A connection of the session, with what is played over it.
struct NetPlay {
    qv_netplay::Player player;
    std::optional<qv_netplay::Autopilot> autopilot = {};  // plays for the player
    qv_show::PlayedTape tape = {};
    qv_net::Time now = 0;
    qv_net::Time heard_at = 0;            // the last datagram
    std::optional<qv_net::Time> lost_at;  // while the client tries to come back
};

}  // namespace qv_game
