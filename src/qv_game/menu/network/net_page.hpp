#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/network.hpp"

namespace qv_game {

// Playing with others: from the lobby to the room where a battle is agreed on.
struct NetworkPage {
    qv_show::NetRow row = qv_show::NetRow::host;
    std::size_t index = 0;                        // of a game or room in its list
    std::optional<NetGame::Screen> screen{};      // where the player was last; a different one resets the focus
    std::size_t first = 0;                        // entry shown of a long list, which only keys and clicks scroll
    std::optional<qv_show::NetRow> text_field{};  // the field that takes letters, wherever the mouse is

    bool is_at(const NetworkPage& other) const { return row == other.row && index == other.index; }
};
inline constexpr std::size_t entries_per_page = 4;
bool is_paged(const Choices& choices, std::size_t count);  // a finger scrolls instead

// Whether a server has another version or other settings, so that this game can't join it.
bool is_incompatible(const NetGame& net, const qv_net::ServerInfo& server);
bool is_full(const qv_net::ServerInfo& server);
bool is_closed(const qv_net::ServerInfo& server);  // a friend's game that can only be joined by code, or later

// Whether a player who has lost his seat may find his friends there in a new room.
bool offers_games_nearby(const Choices& choices);

// The rows that keys step through, from top to bottom.
std::vector<NetworkPage> rows_of(const Choices& choices);
// Where the focus belongs now that the rows may have changed under it.
NetworkPage valid_focus(NetworkPage page, const Choices& choices);

// Whether letters can be typed there. The address of the online service stays as it is.
bool takes_letters(qv_show::NetRow row, const Choices& choices);
// The field that typed letters go to.
qv_show::NetRow typing_field(const NetworkPage& focus, const Choices& choices);

std::optional<Reply> take(NetworkPage& page, Choices& choices, const Action& action);
qv_show::NetworkView view(const NetworkPage& page, const Choices& choices);

}  // namespace qv_game
