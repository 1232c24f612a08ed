#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// What there is to weigh about a target, worked out once for all rules of a fight.
namespace qv_ai::bot {

struct Duel {
    const Track& target;
    Vec3 middle;         // of its body, as it will be in a moment
    float distance = 0;  // from the eyes to there
    bool seen = false;
    bool open = false;           // the fight has begun: they met in one room, or blood flowed
    bool under_fire = false;     // hit in the last two seconds
    bool armed = false;          // the target
    Weapon weapon{};             // to hold
    float kill = 0, killed = 0;  // seconds until the target falls, and until the bot does
    bool losing = false;
    bool too_long = false;    // not worth beginning
    bool holds_fire = false;  // better not to be noticed
    bool dry = false;         // not a round in the magazine
    bool wants_reload = false;
    bool busy = false;  // reloading, changing the weapon, striking, throwing
};

// Whom to fight; none when nobody is known.
Track* pick_target(Mind& mind, const Here& here);

// Whether it has done nothing at all for a second although it sees an enemy near by: whatever it waits for, people
// don't.
bool is_frozen(const Mind& mind, const Here& here);

// The tactic of a rule, with what all tactics say about the target.
Tactic against(const Duel& duel, Mode mode, std::optional<Spot> to = {});

// Asks for another retreat when one is wanted; the tactic while one lasts. Without a target the threat is a hit.
std::optional<Tactic> retreat(Mind& mind, const Here& here, const Track* target);
// `low` on health it may leave the room; `behind_cover` it may stay in it.
std::optional<Spot> choose_retreat(Mind& mind, const Here& here, Vec3 threat, bool low, bool behind_cover);

// Peeks out of cover again and again.
bool start_peek(Mind& mind, const Here& here, const Duel& duel, const Spot& cover);
std::optional<Spot> peek(Mind& mind, const Here& here, bool sees_target);

// Whether a storm with the automatic rifle is worth it.
bool decides_to_assault(Mind& mind, const Here& here, const Duel& duel);

// How a firefight looks: storm, sidesteps, a knee on the ground.
Tactic with_manner(Mind& mind, const Here& here, const Duel& duel, Tactic tactic);

// The guardian whose beam is about to hit this bot: time to raise the shield towards it.
const qv_sim::sim::SeenGuardian* charging_guardian(const Here& here);

// A guardian: flees from it, or fights it.
std::optional<Tactic> face_guardian(Mind& mind, const Here& here, bool has_target);

}  // namespace qv_ai::bot
