#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/movement/motion.hpp"
#include "qv_sim/sim/ids.hpp"

// What abilities and ultimates leave behind: effects on fighters, marks on them, things in rooms. Entries with an `end`
// are removed at the start of that tick.
namespace qv_sim::sim {

enum class EffectKind : std::uint8_t {
    rooted,    // no walking, no jump
    charging,  // no two-handed firearm may be drawn
    no_jump,
    no_attack,  // no shot, no blow, no pin pulled
    on_knees,
    reflects,  // sends bullets and beams back
    unseen,    // by enemies
    speed,     // × value
    harm,      // × value; 0 is unhurt
    revealed,  // to all enemies
    unhealable,
    shot_power,  // × value
};

struct Effect {
    Tick end = 0;
    float value = 0;
    FighterId source = no_fighter;
    FighterId fighter = no_fighter;
    EffectKind kind{};

    friend constexpr bool operator==(const Effect&, const Effect&) = default;
};

// All effects of one fighter together. refresh_factors (game/laid.hpp) keeps it up to date.
struct Factors {
    float speed = 1;
    float harm = 1;
    float shot_power = 1;
    std::uint16_t kinds = 0;  // a bit for each kind of effect that is present

    constexpr bool has(EffectKind kind) const { return kinds >> static_cast<unsigned>(kind) & 1; }

    friend constexpr bool operator==(const Factors&, const Factors&) = default;
};

enum class MarkKind : std::uint8_t { through_walls, health };

// Reveals some fighters, or their health, to others.
struct Mark {
    FighterSet seen;
    FighterSet seers;
    Tick end = 0;
    FighterId fighter = no_fighter;  // who made it
    MarkKind kind{};

    friend constexpr bool operator==(const Mark&, const Mark&) = default;
};

struct Turret {
    FighterId owner = no_fighter;
    Vec3 point;
    Vec3 up;

    friend constexpr bool operator==(const Turret&, const Turret&) = default;
};

struct Charge {
    FighterId owner = no_fighter;
    Vec3 heading;

    friend constexpr bool operator==(const Charge&, const Charge&) = default;
};

// Roots of one plant in one room: first where they enter it, then a point for each rooted fighter.
struct RootPoint {
    Vec2 at;  // on the room's floor
    Vec2 direction;

    friend constexpr bool operator==(RootPoint, RootPoint) = default;
};
struct Roots {
    FighterId owner = no_fighter;
    Room room = 0;
    Tick end = 0;
    std::vector<RootPoint> points;

    friend bool operator==(const Roots&, const Roots&) = default;
};

struct Eclipse {
    RoomSet rooms;
    Tick end = 0;
    FighterId owner = no_fighter;

    friend constexpr bool operator==(const Eclipse&, const Eclipse&) = default;
};

// Takes the hits for its owner, who runs about as a spirit. In room coordinates, so it moves with its room.
struct Statue {
    FighterId owner = no_fighter;
    Room room = 0;
    Vec3 place;   // u, v, height
    Vec3 facing;  // arena::world_direction converts it back
    bool crouched = false;
    bool grounded = false;
    float harm_share = 1;
    config::Weapon weapon{};

    friend constexpr bool operator==(const Statue&, const Statue&) = default;
};

// Harm to one member is harm to all.
struct Tangle {
    FighterSet members;
    Tick end = 0;
    FighterId owner = no_fighter;

    friend constexpr bool operator==(const Tangle&, const Tangle&) = default;
};

// Bullets of the owner turn towards the target once they have flown `gap`.
struct Link {
    FighterId owner = no_fighter;
    FighterId target = no_fighter;
    float gap = 0;
    Tick end = 0;
    std::uint32_t first_shot = 0;  // the first shot number that turns
    Tick first_tick = 0;

    friend constexpr bool operator==(const Link&, const Link&) = default;
};

enum class HelperKind : std::uint8_t { copy, agent };

struct Helper {
    HelperId number = 0;
    FighterId owner = no_fighter;
    HelperKind kind{};
    std::optional<FighterId> target;
    Room room = 0;
    movement::Motion motion;
    std::int32_t health = 0;
    Tick next_turn = 0;
    Tick next_shot = 0;
    float bearing = 0;  // degrees: an agent's place around its owner
    Tick cut_off = 0;   // an agent's ticks without a clear line to that place

    friend bool operator==(const Helper&, const Helper&) = default;
};

struct EraserRing {
    FighterId owner = no_fighter;
    Room room = 0;
    Vec2 anchor;  // on the room's floor
    float lift = 0;
    Tick start = 0;
    bool ultimate_paid = false;  // ending ultimates is paid for once per ring

    friend constexpr bool operator==(const EraserRing&, const EraserRing&) = default;
};

enum class ErasedKind : std::uint8_t { item, grenade, irradiation };
struct Erased {
    ErasedKind kind{};
    std::uint32_t number = 0;

    friend constexpr bool operator==(Erased, Erased) = default;
};

// Takes health from the target, but never below `floor`, and gives it to the source.
struct Drain {
    FighterId target = no_fighter;
    FighterId source = no_fighter;
    std::int32_t amount = 0;
    std::int32_t floor = 0;
    Vec3 from;
};

struct Laid {
    std::vector<Effect> effects;
    std::vector<Factors> factors;            // by fighter
    std::vector<std::uint32_t> drain_rests;  // by fighter: of the damage per second, carried to the next tick
    std::vector<Mark> marks;

    std::vector<Turret> turrets;
    std::vector<Charge> charges;
    std::vector<Roots> roots;
    std::vector<Eclipse> eclipses;
    std::vector<Statue> statues;
    std::vector<Tangle> tangles;
    std::vector<Link> links;
    std::vector<Helper> helpers;
    std::vector<EraserRing> rings;

    Tick earliest_end = qv_base::never;
    HelperId next_helper = 0;

    // Of one tick.
    FighterSet attacked;  // who shot, struck or threw
    std::vector<Drain> drains;
    std::vector<Erased> erased;
};

}  // namespace qv_sim::sim
