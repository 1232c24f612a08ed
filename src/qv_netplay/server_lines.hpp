#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "qv_net/server.hpp"

// What a server did, for whoever runs it.
namespace qv_netplay {

using qv_net::Address;
using qv_net::RoomCode;
using qv_net::SeatNumber;

struct ClientConnected {
    Address address;
};
struct ClientLeft {
    Address address;
    qv_net::ByeReason reason{};
};
struct RoomCreated {
    RoomCode room = 0;
    bool listed = false;
    std::string owner;
};
struct OwnerChanged {
    RoomCode room = 0;
    SeatNumber owner = 0;
};
struct PlayerCount {
    RoomCode room = 0;
    std::size_t players = 0;
};
struct RoomClosed {
    RoomCode room = 0;
};
struct MatchStarted {
    RoomCode room = 0;
    std::string mode;
    std::uint8_t cube = 2;
    std::uint64_t seed = 0;
    std::size_t players = 0;
    std::size_t bots = 0;
    std::uint8_t lead = 0;  // ticks
    std::vector<std::string> names;
};
struct MatchEnded {
    RoomCode room = 0;
    std::uint64_t seed = 0;
    std::size_t players = 0;
    std::size_t bots = 0;
    std::uint64_t to_bots = 0;  // seats that changed hands
    std::uint64_t returned = 0;
    qv_base::Tick ticks = 0;
    bool finished = false;  // else it was broken off
    std::optional<SeatNumber> winner;
    std::string winner_name;
    std::uint64_t digest = 0;
};
struct Unplayable {
    RoomCode room = 0;
    std::string reason;
};
struct StartRefused {
    RoomCode room = 0;
    std::string reason;
};
struct SeatToBot {
    RoomCode room = 0;
    SeatNumber seat = 0;
    qv_base::Tick tick = 0;
};
struct SeatBack {
    RoomCode room = 0;
    SeatNumber seat = 0;
    Address player;
    std::optional<qv_base::Tick> from_bot;  // since when it is played by its player again
};
using ServerEvent = std::variant<ClientConnected, ClientLeft, RoomCreated, OwnerChanged, PlayerCount, RoomClosed,
                                 MatchStarted, MatchEnded, Unplayable, StartRefused, SeatToBot, SeatBack>;

std::string line_of(const ServerEvent& event);  // in Russian, as operators read it

}  // namespace qv_netplay
