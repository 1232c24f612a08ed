#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "qv_game/net/actions.hpp"
#include "qv_game/net/notices.hpp"
#include "qv_game/net/ticket.hpp"
#include "qv_show/menu/network.hpp"

namespace qv_game {

struct Choices;

// How the player stands with the network: what was typed, and what the session has told since.
struct NetGame {
    enum class Screen : std::uint8_t { lobby, rooms, connecting, room, starting, battle, error };
    enum class Aim : std::uint8_t { rooms, host, create, join, rejoin };  // of a connection
    enum class Return : std::uint8_t { open, missed, refused, failed };   // to a battle

    Screen screen{};
    std::string address, code;              // fields
    std::optional<qv_show::NetRow> failed;  // the field that has led to the last error
    bool closed = false;                    // rooms made here aren't listed
    std::uint8_t seats = 8;                 // and hold so many players
    std::uint8_t asked_seats = 8;           // fewer on a server that has smaller rooms
    std::string message;                    // why something can't be done, or what happened meanwhile
    std::vector<std::string> error;

    Aim aim{};
    qv_net::RoomCode wanted = 0;
    std::string server;  // as the player knows it
    std::uint64_t lookups = 0;
    bool looks_up = false;        // a name, before it connects
    bool connected = false;       // to a server that has let the player in
    bool serves_friends = false;  // who play on in a game that the player hosted and left
    std::optional<std::uint16_t> hosted;
    std::string nearby;                        // the address of the hosted game, as friends type it
    std::optional<qv_net::Identity> identity;  // of this game, to compare those found with

    std::vector<FoundServer> found;
    std::optional<qv_net::RoomList> rooms;
    std::optional<qv_net::RoomState> room;
    std::string owner;                       // of the room, who may have gone since
    std::optional<qv_net::SeatNumber> seat;  // in the battle that begins
    std::optional<Ticket> offer;
    Return came_back{};

    bool owns_room() const { return room && room->owner == room->own; }
    std::optional<std::uint8_t> starts_at;  // so many players, by itself
    bool picks_room = false;                // the first that is listed
    std::optional<bool> at_home;            // asked for this run, whatever the settings say

    bool began = false;     // what the command line asks for
    bool searches = false;  // for games nearby
    bool plays = false;     // the battle is on the screen
};

// What the session is asked for in turn.
using NetActions = std::vector<NetAction>;

NetActions hear(Choices& choices, const NetNotice& notice);

// To the server that is typed or found, to do there what the player wants.
NetActions connect(Choices& choices, NetGame::Aim aim, std::string server);
NetActions leave(NetGame& net);  // to the lobby

NetAction ask_for_room(Choices& choices);  // as the connection's aim says
NetAction battle_options(const Choices& choices);
NetAction wished_race(const Choices& choices);

// On the player's own network, not through the online service.
bool plays_at_home(const Choices& choices);

std::string room_text(qv_net::RoomCode room);  // "123 456"
std::string offer_line(const Ticket& ticket);  // which battle it leads back to

}  // namespace qv_game
