#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "qv_ai/bot/brain.hpp"
#include "qv_ai/bot/here.hpp"
#include "qv_ai/bot/memory.hpp"
#include "qv_ai/bot/ways.hpp"
#include "qv_base/fields.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/command.hpp"

// All that a bot keeps from one tick to the next. Every step of a thought gets the mind and what there is to see
// (Here), reads what the steps before it left, and writes its own part:
//
//     take_in    memory        each tick
//     decide     goal          twice a second: where to be, and what for
//     fight      tactic        ten times a second: whom to fight, and how
//     follow     walk          each tick: the next step of the way there
//     act        hands         each tick: aim, trigger, weapon, shield, grenade, legs
namespace qv_ai::bot {

using qv_sim::config::Weapon;
using qv_sim::rng::Stream;
using qv_sim::sim::GuardianId;

enum class GoalKind : std::uint8_t { idle, escape, twist, heal, arm, hunt, patrol, raise, follow, wait };
QV_NAMES(GoalKind, "idle", "escape", "twist", "heal", "arm", "hunt", "patrol", "raise", "follow", "wait")

struct Goal {
    GoalKind kind = GoalKind::idle;
    std::optional<Spot> to;
    bool settled = false;  // it is there, and stays for a reason
    bool urgent = false;
    bool look_first = false;  // from beside the gate, before it goes in
    std::optional<Tick> leave_at;
    std::string_view why;  // the reason for it; only for traces
};

enum class Mode : std::uint8_t { none, close_in, hold, keep_away, hunt, rush, retreat, cover, peek, rearm };
QV_NAMES(Mode, "none", "close in", "hold", "keep away", "chase", "rush", "retreat", "cover", "peek", "rearm")

// How a firefight with the automatic rifle is fought.
enum class Manner : std::uint8_t { none, assault, strafe, crouch };
QV_NAMES(Manner, "none", "assault", "strafe", "crouch")

struct Tactic {
    Mode mode = Mode::none;
    Manner manner = Manner::none;
    std::optional<FighterId> target;
    std::optional<GuardianId> guardian;  // the nearest one, when it is the target
    bool seen = false;                   // the target
    float distance = 0;
    std::optional<Spot> to;
    Weapon weapon{};
    bool run = false, hold_fire = false, reload = false, crouch = false;
};

// ---- The role, for the whole match ----

enum class Role : std::uint8_t { none, defend, gather, attack };

struct Part {
    Role role = Role::none;
    float sets_out = 0;  // after this share of role_delay
};

// ---- What plans remember ----

// A look into the next room.
struct LookInto {
    std::optional<Room> into;
    std::optional<Spot> from;
    std::optional<Tick> until;
    bool done = false;
    Tick good_until = 0;  // then it is worth another look
};

struct Plans {
    bool wanted = false;        // a new plan, before the bot's next turn
    Goal intent;                // the goal before mates, looks and turning layers changed it
    std::optional<Room> base;   // the room to hold
    std::vector<Tick> visited;  // by room
    std::optional<Tick> fight_began;
    bool heals = false, heals_in_water = false;
    bool looked_out = false;
    Spot given_up;  // where an item could not be picked up
    Tick given_up_until = 0;
    std::optional<Tick> stands_since;  // at the spot of its goal
    std::optional<Room> crowded;
    Tick crowded_until = 0;
    std::optional<Room> left_by_wall;  // not to be entered again until healed
    Tick grass_since = 0, grass_seen = 0, no_grass_until = 0;
    LookInto look;
};

struct Entered {
    Room room{}, from{};
    std::optional<Spot> heading;  // where it was going
    Tick at = 0;
};

struct MateSeen {
    Tick tick = 0;
    Vec3 position;
    float metres = 0;  // from this bot to it
    bool comes = false;
    bool crawls = false;
    bool was_down = false;
    Tick raised_at = 0;
    bool fell_at_once = false;  // after its last raise
    std::int32_t health = 0;
    std::optional<Tick> hurt_at;  // while it was down
};

// ---- What a fight remembers ----

// One meeting with one target. The random choices for it are made once and hold until it ends.
struct Meeting {
    std::optional<FighterId> with;
    Tick since = 0;
    bool crouch = false, cover = false, peek = false, dive = false, shield = false, grenade = false;
    bool rail_peek = false;
    bool assault = false, strafe = false, crouch_bursts = false;
    bool took_cover = false;
    bool got_near = false;                    // to the end of an assault
    std::optional<float> assault_start_odds;  // time to kill over the enemy's
};

struct Retreat {
    std::optional<Spot> to;
    Tick since = 0, until = 0;
    Tick enough_until = 0;  // no new retreat before that
};

enum class Push : std::uint8_t { none, peek, flank, stand, leave };
struct ForcedMove {
    Push push = Push::none;
    FighterId against = qv_sim::sim::no_fighter;
    std::optional<Spot> to;
    Tick since = 0, until = 0;
};

struct Peek {
    enum class Phase : std::uint8_t { none, hidden, out } phase = Phase::none;
    Spot cover;
    std::array<std::optional<Spot>, 2> out;  // to the left and to the right
    std::uint8_t side = 0;
    Tick since = 0, until = 0;
    std::uint32_t shots = 0, shots_before = 0;
    std::uint8_t times = 0;
    bool saw = false;  // its target, while it was out
    Spot used;         // not again so soon
    Tick used_until = 0;
};

// Sidesteps, and crouching for bursts.
struct Steps {
    float side = 1;
    Tick next_side = 0, last_side = 0, pause_until = 0;
    bool crouched = false;
    Tick crouch_since = 0, crouch_until = 0, no_crouch_until = 0;
    Vec3 way;  // over the floor; zero for none
};

struct CoverFound {
    std::optional<Spot> spot;
    Vec3 threat;
    Room room{};
    float reach = 0;
    std::optional<Tick> at;
};

// Where in cover, and until when, the bot waits for a target that went out of sight.
struct CoverWatch {
    Spot at;
    Tick until = 0;
};

struct Combat {
    CoverWatch watch;
    Meeting meeting;
    Retreat retreat;
    ForcedMove forced;
    Peek peek;
    Steps steps;
    CoverFound cover;

    std::optional<FighterId> answers;  // who hit it
    Tick answers_until = 0;
    bool hit_by_unknown = false;  // from where it knows of no enemy, while it answers no earlier hit
    bool hit_unseen = false;      // from where it sees neither fighter nor guardian
    std::optional<FighterId> met_in_room;
    std::optional<Tick> blocked_since;  // a target in sight, but no line of fire
    Tick acted_at = 0;                  // last shot, blow, reload or metre walked
    Vec3 acted_from;
    Tick idle_since = 0;  // in sight of an enemy near by, without even a step
    Vec3 idle_at;
    Tick looks_around_until = 0;
    std::uint32_t crowd = 0;
    float crowd_health = 0;
};

// ---- What the hands remember ----

enum class BodyPart : std::uint8_t { torso, head, legs, left_edge, right_edge };

struct Aim {
    Vec2 from, to;  // the error glides between them, in the unit disc
    Tick drawn_at = 0;
    BodyPart part = BodyPart::torso;
    std::optional<FighterId> part_for;
    Tick part_at = 0;
    bool pressed = false;  // a shot was fired since the part was picked

    std::optional<Vec3> point;  // of this tick
    float distance = 0;
    bool stale = false;       // the target changed direction a moment ago
    std::uint8_t border = 0;  // the gate that it looks through while it waits
    Tick border_until = 0;
    float past_wall = 0;  // degrees by which it looks past a wall right in front of it
    Tick past_wall_until = 0;
};

struct Trigger {
    std::uint32_t shots = 0;  // fired so far, as last seen
    Tick last_shot = 0;
    std::uint32_t burst = 0;
    std::optional<std::uint32_t> let_go;  // the bloom at which it released the trigger
    std::optional<FighterId> line_for;
    Tick line_at = 0;
    bool line_clear = false;
    bool head_only = false;       // the rest of the target is behind something
    bool wants_to_stand = false;  // for a shot
};

struct Gear {
    Tick switched_at = 0;
    std::optional<Tick> threatened_since;
    Tick pressed_at = 0;  // the shield's key, which takes effect late
};

struct Throw {
    std::optional<Vec3> at;         // where it should explode
    std::optional<Vec3> direction;  // solved, or at least safe
    Vec3 aim_at;                    // where to aim, so that it gets there
    bool steep = false;
    int tries = 0;
    Tick blast = 0;             // ticks from the throw to the explosion
    Tick pulled = 0, hold = 0;  // when the pin was pulled; how long to hold the grenade then
    Tick began = 0, next_try = 0;
};

struct Dodge {
    Tick drawn_until = 0;
    Tick begins = 0, ends = 0;
    float side = 0;
};

struct Hands {
    Aim aim;
    Trigger trigger;
    Gear gear;
    Throw grenade;
    Dodge dodge;
};

struct Draws {
    Stream plan, fight, hands;
};

// ---- The mind ----

struct Mind {
    Part part;
    Draws draws;
    float caution = 0;

    Memory memory;
    Ways ways;
    Walk walk;
    Entered entered;
    Goal goal;
    Plans plans;
    MateSeen mate;
    Tactic tactic;
    Combat combat;
    Hands hands;
};
Mind new_mind(const profile::Profile& profile, Tick memory_span, std::uint64_t seed, FighterId fighter);

qv_sim::sim::Command think(Mind& mind, const Here& here);
Activity activity_of(const Mind& mind);

// ---- The steps ----

Goal decide(Mind& mind, const Here& here);
Tactic fight(Mind& mind, const Here& here);
void act(Mind& mind, const Here& here, std::optional<Vec3> way, qv_sim::sim::Command& command);

// ---- Asked by many ----

inline bool is_cautious(const Mind& mind) { return mind.caution >= 0.5f; }
// A number of the profile, blended towards its end-game value the more careful the bot is.
inline float blended(const Mind& mind, float now, float end) { return now + mind.caution * (end - now); }
inline bool is_end_game(const Here& here) { return here.seen.phase >= qv_sim::sim::MatchPhase::final_room; }
inline bool is_sudden_death(const Here& here) { return here.seen.phase == qv_sim::sim::MatchPhase::sudden_death; }
// Hiding is no use in sudden death, so bots attack as soon as it is near.
inline bool has_to_attack(const Here& here) {
    constexpr Tick soon = 20 * 60;
    const auto* end = std::get_if<qv_sim::sim::SuddenDeathAt>(&here.seen.forecast.next);
    return is_sudden_death(here) || (end && end->at <= here.now() + soon);
}
// Armed, and healthy, rooted or in the end game: it attacks anyone it sees or hears, even next door, and hides only
// once it is hit.
inline bool is_bold(const Here& here) {
    const bool well = hp(here.self().health) >= here.profile.hunt_health;
    return all_rounds(here) > 0 && (well || is_end_game(here) || here.self().rooted);
}

}  // namespace qv_ai::bot
