#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "qv_base/build.hpp"
#include "qv_game/net/actions.hpp"
#include "qv_game/net/notices.hpp"
#include "qv_game/net/ticket.hpp"
#include "qv_show/menu/network.hpp"

namespace qv_game {

struct Choices;

// The state behind the network's pages: what the player has typed, and what the session has reported since.
struct NetGame {
    enum class Screen : std::uint8_t { lobby, rooms, connecting, room, starting, battle, error };
    enum class Aim : std::uint8_t { rooms, host, create, join, rejoin };       // of a connection
    enum class ReturnResult : std::uint8_t { open, missed, refused, failed };  // to a battle

    std::string online_host{qv_base::build::online_host};  // of the online service; empty: there is none

    Screen screen{};
    std::string address, code;              // fields
    std::optional<qv_show::NetRow> failed;  // the field that caused the last error
    bool closed = false;                    // rooms made here aren't listed
    std::uint8_t seats = 8;                 // and hold that many players
    std::uint8_t asked_seats = 8;           // fewer on a server that has smaller rooms
    std::string message;                    // why something can't be done, or what happened meanwhile
    std::vector<std::string> error;

    Aim aim{};
    qv_net::RoomCode wanted = 0;
    std::string server;  // as the player knows it
    std::uint64_t lookups = 0;
    bool looks_up = false;        // the server's name, before it connects
    bool connected = false;       // to a server that has let the player in
    bool serves_friends = false;  // who play on in a game that the player hosted and left
    std::optional<std::uint16_t> hosted;
    std::string nearby;                        // the address of the hosted game, as friends type it
    std::optional<qv_net::Identity> identity;  // of this program, to compare found servers with

    std::vector<FoundServer> found;
    std::optional<qv_net::RoomList> rooms;
    std::optional<qv_net::RoomState> room;
    std::string owner;                       // of the room, who may have left since
    std::optional<qv_net::SeatNumber> seat;  // in the battle that begins
    std::optional<Ticket> offer;
    ReturnResult return_result{};

    bool owns_room() const { return room && room->owner == room->own; }
    std::optional<std::uint8_t> starts_at;     // once that many players are in
    bool picks_room = false;                   // joins the first one listed
    std::optional<bool> own_network_override;  // asked for this run, whatever the settings say

    bool began = false;     // has done what the command line asks for
    bool searches = false;  // for games nearby
    bool plays = false;     // the battle is on the screen
    bool fights = false;    // … and the player's fighter is alive there or will come back
};

// What the session is asked to do in response.
using NetActions = std::vector<NetAction>;

NetActions handle_notice(Choices& choices, const NetNotice& notice);

// Connects to a server that was typed or found; `aim` is what to do there.
NetActions connect(Choices& choices, NetGame::Aim aim, std::string server);
NetActions leave(NetGame& net);  // to the lobby

NetAction ask_for_room(Choices& choices);  // as the connection's aim says
NetAction battle_options(const Choices& choices);
NetAction choose_race(const Choices& choices);

// Whether to play on the player's own network rather than through the online service.
bool uses_own_network(const Choices& choices);

std::string room_text(qv_net::RoomCode room);  // "123 456"
std::string offer_line(const Ticket& ticket);  // which battle it leads back to

}  // namespace qv_game
