#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// What the rules of a fight ask about a target, worked out once for all of them.
namespace qv_ai::bot {

struct Duel {
    const Track& target;
    Vec3 middle;         // of its body, as it will be in a moment
    float distance = 0;  // from the eyes to there
    bool seen = false;
    bool open = false;           // they met in one room, the target is hurt, or the bot is bold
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

// Whether the bot has done nothing at all for a second in sight of an enemy near by, as no human player would.
bool is_frozen(const Mind& mind, const Here& here);

// The tactic of a rule, with what all tactics say about the target.
Tactic against(const Duel& duel, Mode mode, std::optional<Spot> to = {});

// Starts or renews a retreat if needed; its tactic while it lasts. Without a target, the last hit is the threat.
std::optional<Tactic> retreat(Mind& mind, const Here& here, const Track* target);
// If `low` on health, the bot may leave the room, and takes cover inside it only with `behind_cover`.
std::optional<Spot> choose_retreat(Mind& mind, const Here& here, Vec3 threat, bool low, bool behind_cover);

// Peeks out of cover again and again.
bool start_peek(Mind& mind, const Here& here, const Duel& duel, const Spot& cover);
std::optional<Spot> peek(Mind& mind, const Here& here, bool sees_target);

// Whether an assault with the automatic rifle is worth it.
bool decides_to_assault(Mind& mind, const Here& here, const Duel& duel);

// How the bot moves in a firefight: an assault, sidesteps, crouching.
Tactic with_manner(Mind& mind, const Here& here, const Duel& duel, Tactic tactic);

// The guardian whose beam is about to hit this bot: time to raise the shield towards it.
const qv_sim::sim::SeenGuardian* charging_guardian(const Here& here);

// Flees from a guardian, or fights it.
std::optional<Tactic> face_guardian(Mind& mind, const Here& here, bool has_target);

}  // namespace qv_ai::bot
