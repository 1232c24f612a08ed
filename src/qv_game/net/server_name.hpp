#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "qv_net/address.hpp"

namespace qv_game {

struct HostName {
    std::string name;
    std::uint16_t port = 0;

    friend bool operator==(const HostName&, const HostName&) = default;
};

// Where a game is, as a player types it: an address or a name, with a port if it is not the usual one.
std::optional<std::variant<qv_net::Address, HostName>> read_server(std::string_view typed);

}  // namespace qv_game
