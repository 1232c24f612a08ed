#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/network.hpp"

namespace qv_game {

// Playing with others: from the lobby to the room where a battle is agreed on.
struct NetworkPage {
    qv_show::NetRow row = qv_show::NetRow::host;
    std::size_t index = 0;  // of a game or room in its list

    friend bool operator==(const NetworkPage&, const NetworkPage&) = default;
};
// Of another version, or with other settings: nobody can join it.
bool is_other(const NetGame& net, const qv_net::ServerInfo& server);
bool is_full(const qv_net::ServerInfo& server);

// What the keys go through, from top to bottom.
std::vector<NetworkPage> rows_of(const Choices& choices);
// Where the focus is now: what is listed may have changed under it.
NetworkPage focus_of(const NetworkPage& page, const std::vector<NetworkPage>& rows);

// Which field takes the letters.
qv_show::NetRow written(const NetworkPage& focus, const Choices& choices);

std::optional<Reply> take(NetworkPage& page, Choices& choices, const Action& action);
qv_show::NetworkView view(const NetworkPage& page, const Choices& choices);

}  // namespace qv_game
