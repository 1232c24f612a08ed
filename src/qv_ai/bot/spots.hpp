#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// Where in a room to be, and which things are worth a walk.
namespace qv_ai::bot {

using qv_sim::config::ItemKind;

// A place out of the way between the gates.
Spot patrol_spot(Mind& mind, const Here& here, Room room);
// One with something to hide behind at hand.
Spot sheltered_spot(Mind& mind, const Here& here, Room room);
// Beside the gate to a neighbour, from where one sees into it; `mirrored` on its other side.
std::optional<Spot> gate_side(const Mind& mind, const Here& here, Room to, bool mirrored);

// A room that it fled from lately.
bool is_shunned(const Mind& mind, const Here& here, Room room);

// Whether the bot has a use for a thing; medkits are asked for apart.
bool is_useful(const Here& here, ItemKind kind);
bool is_given_up(const Mind& mind, const Here& here, const Spot& spot);

// The nearest remembered thing within so many rooms, by the way there.
struct Wanted {
    bool guns = false, grenades = false, medkits = false;
    std::uint32_t steps = 0;
    float metres = std::numeric_limits<float>::infinity();
    bool elsewhere = false;  // not in the own room
};
std::optional<Spot> nearest_loot(const Mind& mind, const Here& here, const Wanted& wanted);

// The nearest room that `fits`, by the way there.
template <class Fits>
std::optional<Room> nearest_room(const Mind& mind, const Here& here, Fits fits) {
    std::optional<Room> best;
    float least = std::numeric_limits<float>::infinity();
    for (std::size_t i = 0; i < mind.ways.rooms.size(); ++i) {
        const auto room = Room(i);
        const float metres = mind.ways.rooms[i].metres;
        if (metres >= least || !is_usable(here, room) || !fits(room)) continue;
        least = metres;
        best = room;
    }
    return best;
}

}  // namespace qv_ai::bot
