#pragma once

#include <cstdint>
#include <string>
#include <variant>

#include "qv_net/client.hpp"

// What the network menu asks the session to do. The session does it in the order asked.
namespace qv_game {

struct HostGame {  // on this machine; the session joins it like everybody else
    std::uint16_t port = 46224;
    std::uint8_t players = 8;
};
struct ConnectTo {
    qv_net::Address server;
    std::string name;  // as it was typed, if it was a name
};
struct LookUpName {  // NameFound or NameNotFound answers, with the same number
    std::string name;
    std::uint16_t port = 0;
    std::uint64_t number = 0;
};
struct SendRoomOp {  // create, join, race, options, start
    qv_net::RoomOp op;
};
struct WatchRooms {  // of the server: requests the list now and every two seconds
    bool on = false;
};
struct ReturnToBattle {};  // by the ticket that the session keeps
struct LeaveNetwork {};    // the room and the server; friends can go on in a game hosted here
struct SearchNearby {      // for servers on the local network, while the lobby shows them
    bool on = false;
};

using NetAction =
    std::variant<HostGame, ConnectTo, LookUpName, SendRoomOp, WatchRooms, ReturnToBattle, LeaveNetwork, SearchNearby>;

}  // namespace qv_game
