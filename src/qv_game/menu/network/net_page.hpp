#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/network.hpp"

namespace qv_game {

// Playing with others: from the lobby to the room where a battle is agreed on.
struct NetworkPage {
    qv_show::NetRow row = qv_show::NetRow::host;
    std::size_t index = 0;                    // of a game or room in its list
    std::optional<NetGame::Screen> screen{};  // on which the player was last; on another the focus begins anew
    std::size_t first = 0;                    // that is shown of a long list: only a key or a click goes on in it
    std::optional<qv_show::NetRow> writes{};  // the field that takes letters, wherever the mouse is

    bool is_at(const NetworkPage& other) const { return row == other.row && index == other.index; }
};
inline constexpr std::size_t part_of_list = 4;
bool is_parted(const Choices& choices, std::size_t count);  // a finger scrolls instead

// Of another version, or with other settings: nobody can join it.
bool is_other(const NetGame& net, const qv_net::ServerInfo& server);
bool is_full(const qv_net::ServerInfo& server);
bool is_closed(const qv_net::ServerInfo& server);  // a friend's game that one enters by a code, or later

// What the keys go through, from top to bottom.
std::vector<NetworkPage> rows_of(const Choices& choices);
// Where the focus is now: what is listed may have changed under it.
NetworkPage focus_now(NetworkPage page, const Choices& choices);

// Which field takes the letters.
qv_show::NetRow written(const NetworkPage& focus, const Choices& choices);

std::optional<Reply> take(NetworkPage& page, Choices& choices, const Action& action);
qv_show::NetworkView view(const NetworkPage& page, const Choices& choices);

}  // namespace qv_game
