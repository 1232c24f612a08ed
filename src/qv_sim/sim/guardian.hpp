#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "qv_sim/movement/motion.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

struct RoutePoint {
    Room room = 0;
    float u = 0, v = 0;

    friend constexpr bool operator==(RoutePoint, RoutePoint) = default;
};

enum class GuardianState : std::uint8_t { rises, waits, hunts, returns };

// Health and stamina are in the same units as a fighter's.
struct Guardian {
    GuardianId number = 0;
    movement::Motion motion;
    std::int32_t health = 0;
    std::uint32_t stamina = 0;  // what is left
    Shield shield;
    std::uint8_t swing_left = 0;  // until the blow lands
    std::uint8_t swing_rest = 0;  // until the next swing

    std::optional<FighterId> target;
    std::optional<Tick> hit_at;
    std::optional<Tick> stopped_at;  // its shield stopped something

    std::uint16_t beam_charge = 0;
    std::uint16_t beam_hold = 0;
    Vec3 aim;  // of the beam; zero for none
    std::uint16_t beam_rest = 0;

    std::vector<RoutePoint> route;
    Room room = 0;
    std::optional<Room> goal_room;

    std::optional<FighterId> threat;
    std::optional<Tick> threat_at;
    Vec3 home;  // where it came out
    std::uint16_t sense_in = 0;

    std::uint32_t decay_rest = 0;
    Vec3 charge_from;
    bool beam_stopped = false;  // the target's shield stops the beam
    bool scripted = false;      // orders move it, not its own mind
    GuardianState state = GuardianState::rises;
    std::optional<Cause> wounded_by;  // the last wound

    friend bool operator==(const Guardian&, const Guardian&) = default;
};

// A hit on a guardian, applied after the fighters' damage.
struct GuardianWound {
    GuardianId guardian = 0;
    std::int32_t amount = 0;
    Cause cause;
    std::optional<std::uint32_t> shot;  // its pellets are one wound
};

// What a guardian's shield stopped in this tick and returned to the attacker. Pellets of one shot share an entry.
struct Thorns {
    GuardianId guardian = 0;
    FighterId fighter = no_fighter;
    std::uint32_t shot = 0;
    bool merges = false;
    std::int32_t stopped = 0;
    std::optional<std::uint32_t> entry;  // in the damage queue
};

// What a film or a stage orders a scripted guardian to do.
struct GuardianOrder {
    GuardianId guardian = 0;
    Vec3 towards;
    bool beam = false;  // fire at the point, else only turn to it
};

struct Guardians {
    std::vector<Guardian> all;
    std::vector<Tick> due;  // ascending: when the next ones come out
    bool started = false;
    bool closed = false;  // for good: the Cube is solved
    std::uint16_t appeared = 0;
    std::optional<Room> last_room;

    std::vector<GuardianOrder> orders;  // until they are carried out; not saved

    // Of one tick.
    std::vector<GuardianWound> wounds;
    std::vector<Thorns> thorns;
};

}  // namespace qv_sim::sim
