#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "qv_net/client.hpp"

// What the session reports to the network menu.
namespace qv_game {

struct FoundServer {
    qv_net::Address address;
    qv_net::ServerInfo info;

    friend bool operator==(const FoundServer& a, const FoundServer& b) {
        return a.address == b.address && a.info.open_rooms == b.info.open_rooms && a.info.rooms == b.info.rooms &&
               a.info.sessions == b.info.sessions && a.info.identity == b.info.identity;
    }
};
struct FoundServers {  // replaces the list before
    std::vector<FoundServer> servers;
};
struct Hosted {
    std::uint16_t port = 0;
    std::optional<qv_net::Address> nearby;  // where others on the local network find it
};
struct HostFailed {
    std::string why;
};
struct NameFound {
    std::uint64_t number = 0;
    qv_net::Address address;
};
struct NameNotFound {
    std::uint64_t number = 0;
    std::string why;
};
struct ServerAccepts {};  // connected
struct ServerRejects {
    qv_net::Reject reject;  // with the server's identity
    qv_net::Identity ours;
};
struct NobodyAnswers {};
struct BattleStarts {
    qv_net::SeatNumber seat = 0;
};
struct BattleOver {};
struct BattleMissed {       // it ended while the player was away
    bool finished = false;  // else it was stopped
    std::optional<qv_net::SeatNumber> winner;
    std::string name;  // the winner's, where the battle was seen
    bool won = false;
    std::uint32_t ticks = 0;
};
struct BadBattle {
    std::string why;
};
struct SessionEnded {
    qv_net::ByeReason reason{};
};
struct SeatLost {};  // a bot has it for good
struct ReturnFailed {
    std::uint64_t seconds = 0;  // without an answer
};

using NetNotice = std::variant<FoundServers, Hosted, HostFailed, NameFound, NameNotFound, ServerAccepts, ServerRejects,
                               NobodyAnswers, qv_net::RoomState, qv_net::RoomError, qv_net::RoomList, BattleStarts,
                               BattleOver, BattleMissed, BadBattle, SessionEnded, SeatLost, ReturnFailed>;

}  // namespace qv_game
