#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "qv_ai/bot/here.hpp"
#include "qv_ai/bot/memory.hpp"
#include "qv_cube/graph.hpp"

// How a bot gets about: which rooms lie on the way, and where the feet go next.
namespace qv_ai::bot {

// How a room is reached from where the bot was at the last search.
struct Reach {
    float metres = std::numeric_limits<float>::infinity();  // to its entry; dark rooms count as longer
    Vec3 entry;
    Room before{};           // the room that leads into it
    std::uint8_t steps = 0;  // gates on the way
    bool through_dark = false;
};

struct Ways {
    qv_cube::RoomGraph graph;
    std::vector<Reach> rooms;  // by room
    Room from{};

    // What the search was made for.
    qv_cube::Cube cube;
    qv_sim::map::Veils veils;
    qv_cube::RoomSet usable;
    std::uint32_t version = 0;  // grows with each change of these
};

// Searches again from where the bot stands.
void find_ways(Ways& ways, const Here& here);
// Whether the Cube, its lights or a turning layer are no longer what the last search saw.
bool is_outdated(const Ways& ways, const Here& here);

constexpr std::uint32_t out_of_reach = std::numeric_limits<std::uint32_t>::max();
// Gates between the bot and a room when only lit rooms are crossed.
std::uint32_t steps_to(const Ways& ways, Room room);
// Metres to a place; infinite without a way.
float metres_to(const Ways& ways, const Here& here, const Spot& spot);
// The room that the bot enters first on its way to another.
Room first_room_to(const Ways& ways, Room room);
// Whether `to` is at most `steps` gates away from `from`, through usable rooms.
bool is_within(const Ways& ways, const Here& here, std::uint32_t steps, Room from, Room to);

// The middle of the gate from a room to its neighbour.
std::optional<Vec3> gate_between(const Ways& ways, const Here& here, Room from, Room to);

// The legs stop this near to a place, in metres.
inline constexpr float arrival_radius = 0.6f;

// The points that the legs follow.
struct Walk {
    std::optional<Spot> to;
    std::vector<Spot> points;  // the next one last
    bool arrived = false;
    bool barred = false;        // it is frail, and every way hurts
    bool may_phase = false;     // through walls, if its race can
    bool chases = false;        // doesn't mind coming out beside an enemy
    bool in_hurry = false;      // takes short cuts that cost some health
    std::uint32_t version = 0;  // of the ways that it was planned on
    Tick planned_at = 0;
    Room planned_in{};

    // Whether it makes progress.
    Vec3 stood_at;
    Tick stood_since = 0;
    Tick last_push = 0;
    bool jump = false;
    bool stuck = false;  // for so long that it needs another goal
};

// Called in every tick; notices a bot that keeps walking and gets nowhere.
void note_progress(Walk& walk, const Here& here, bool pushes);

// The direction to walk in this tick; none when the bot has arrived or has nowhere to go.
std::optional<Vec3> follow(Walk& walk, const Ways& ways, const Memory& memory, const Here& here,
                           std::optional<Spot> to);

}  // namespace qv_ai::bot
