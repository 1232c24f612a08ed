#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// Where in a room to be, and which items are worth a walk.
namespace qv_ai::bot {

using qv_sim::config::ItemKind;

// A random place, off the open cross between the gates.
Spot patrol_spot(Mind& mind, const Here& here, Room room);
// One with something to hide behind close by.
Spot sheltered_spot(Mind& mind, const Here& here, Room room);
// A place beside the gate to a neighbour with a view into it; if `mirrored`, on the gate's other side.
std::optional<Spot> gate_side(const Mind& mind, const Here& here, Room to, bool mirrored);

// Whether it fled from a room lately.
bool is_shunned(const Mind& mind, const Here& here, Room room);

// Whether the bot has room for an item, or needs it to heal.
bool is_useful(const Here& here, ItemKind kind);
bool is_given_up(const Mind& mind, const Here& here, const Spot& spot);

// The nearest remembered item at most `steps` gates away, by walking distance.
struct Wanted {
    bool guns = false, grenades = false, medkits = false;
    std::uint32_t steps = 0;
    float metres = std::numeric_limits<float>::infinity();
    bool elsewhere = false;  // not in its own room
};
std::optional<Spot> nearest_loot(const Mind& mind, const Here& here, const Wanted& wanted);

// The nearest room that `fits`, by walking distance.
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
