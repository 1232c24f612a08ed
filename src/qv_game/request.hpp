#pragma once

#include <cstdint>
#include <string_view>
#include <variant>

#include "qv_film/scenario.hpp"
#include "qv_game/net/actions.hpp"
#include "qv_game/net/net_match.hpp"

// What any part of the client may request. One step of the frame carries it out.
namespace qv_game {

struct StartMatch {
    std::variant<qv_film::Scenario, NetMatch> match;
};
struct LeaveMatch {};
struct Quit {};
enum class UpdatePress : std::uint8_t { download, cancel, restart };

using Request = std::variant<StartMatch, LeaveMatch, NetAction, Quit, UpdatePress>;

}  // namespace qv_game
