#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_ai/bot/cover.hpp"
#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/weapons.hpp"

// A guardian is stronger than a fighter, but slow: a bot runs from it, or wears it down from afar if sure to win.
namespace qv_ai::bot {

namespace {

using qv_sim::sim::SeenGuardian;
constexpr Tick avoid_room_time = 20 * 60;
constexpr float escape_distance = 30;

// The damage that the bot can deal before the guardian's beams kill it, HP.
float firepower(const Here& here, float distance) {
    const auto& guardian = here.config.guardian;
    const Weapon weapon = weapon_for(here, distance);
    const auto* gun = here.config.weapons.firearm(weapon);
    if (!gun) return 0;
    const float beams = hp(here.self().health) / static_cast<float>(std::max(guardian.beam_damage, 1u));
    const auto charging = static_cast<float>(std::max<std::size_t>(here.seen.guardians.size(), 1));
    const float time = beams * in_seconds(guardian.beam_interval) / charging;
    const float dealt = 100 * time / kill_time(here, marksman(here.profile), {weapon, distance, 100});
    float most = 0;
    for (const auto& [kind, firearm] : here.config.weapons.firearms)
        most += static_cast<float>(rounds_of(here, kind) * firearm.damage * firearm.pellets);
    return std::min(dealt, most);
}

bool is_sure(const Here& here, const SeenGuardian& guardian, float distance) {
    const auto& profile = here.profile;
    return health_share(here) >= profile.guardian_sure_health &&
           firepower(here, distance) >= hp(guardian.health) * profile.guardian_sure_firepower;
}

// By how many seconds the bot gets to a place before the guardian.
float head_start(const Here& here, Vec3 from, Vec3 to) {
    const auto& fighter = here.config.fighter;
    const float guardian = fighter.run_speed * fighter.walk_speed_factor * here.config.guardian.walk_factor;
    return distance(from, to) / guardian - distance(here.self().position, to) / (fighter.run_speed * 0.8f);
}

// The room next door that leads farthest away from it, through a gate that the bot reaches first.
std::optional<Spot> way_out(const Mind& mind, const Here& here, Vec3 from) {
    const float side = here.site.arena.config.room_flat_size;
    std::optional<Spot> best;
    float farthest = distance(here.self().position, from);
    for (const auto& next : qv_cube::neighbours(mind.ways.graph, here.self().room)) {
        if (!is_usable(here, next.room) || steps_to(mind.ways, next.room) > 1) continue;
        const auto gate = gate_between(mind.ways, here, here.self().room, next.room);
        if (!gate || head_start(here, from, *gate) < 0.3f) continue;
        const Spot middle = nearest_free_spot(here, {next.room, {side / 2, side / 2}});
        const float off = distance(point_of(here, middle), from);
        if (off <= farthest) continue;
        farthest = off;
        best = middle;
    }
    return best;
}

// Cornered, it runs round the room.
std::optional<Spot> way_round(const Here& here, Vec3 from) {
    const float side = here.site.arena.config.room_flat_size;
    std::optional<Spot> best;
    float longest = 0;
    for (const Vec2 at : {Vec2{3, 3}, Vec2{side - 3, 3}, Vec2{3, side - 3}, Vec2{side - 3, side - 3}}) {
        const Spot corner = nearest_free_spot(here, {here.self().room, at});
        const float start = head_start(here, from, point_of(here, corner));
        if (start <= longest) continue;
        longest = start;
        best = corner;
    }
    return best;
}

Tactic guardian_tactic(const Mind& mind, const Here& here, const SeenGuardian& guardian, Mode mode) {
    const float off = distance(guardian.position, here.self().eye);
    Tactic tactic{.mode = mode, .guardian = guardian.number, .seen = mind.memory.guardian.seen_now, .distance = off};
    tactic.weapon = weapon_for(here, off);
    tactic.hold_fire = guardian.shielded;
    tactic.reload = loaded_of(here, tactic.weapon) == 0;
    return tactic;
}

}  // namespace

const SeenGuardian* charging_guardian(const Here& here) {
    const auto charged = [&](const SeenGuardian& guardian) {
        return guardian.aims_at_me && 2 * guardian.beam_charge >= here.config.guardian.beam_charge.count;
    };
    const auto found = std::ranges::find_if(here.seen.guardians, charged);
    return found == here.seen.guardians.end() ? nullptr : &*found;
}

std::optional<Tactic> face_guardian(Mind& mind, const Here& here, bool has_target) {
    const auto& guardian = mind.memory.guardian_now;
    if (!guardian) return {};
    const auto& profile = here.profile;
    const float off = distance(guardian->position, here.self().position);
    const bool same_room = guardian->room == here.self().room;
    if (!is_sure(here, *guardian, off)) {
        // It follows the nearest fighter, so a bot that flees gets well away first, and doesn't come back at once.
        const bool runs = mind.tactic.guardian && mind.tactic.mode == Mode::retreat && off < escape_distance;
        if (!guardian->aims_at_me && !runs && !(same_room && off <= profile.guardian_flee)) return {};
        mind.plans.crowded = guardian->room;
        mind.plans.crowded_until = here.now() + avoid_room_time;
        Tactic flight = guardian_tactic(mind, here, *guardian, Mode::retreat);
        if (off <= profile.guardian_flee || runs) flight.to = way_out(mind, here, guardian->position);
        if (!flight.to && off > 6) flight.to = find_cover(mind, here, guardian->position, 6);
        if (!flight.to) flight.to = way_round(here, guardian->position);
        flight.run = true;
        return flight;
    }
    // A fighter in sight is the greater danger, unless the guardian charges its beam at this one.
    if (off > profile.guardian_fight || (has_target && !guardian->aims_at_me)) return {};
    Tactic fight = guardian_tactic(mind, here, *guardian, Mode::hold);
    // Its shield gives back what hits it: until it is down, the bot is better off behind something.
    if (guardian->shielded && off > profile.guardian_back_off) fight.to = find_cover(mind, here, guardian->position, 6);
    if (fight.to) {
        fight.mode = Mode::cover;
        fight.run = true;
        return fight;
    }
    const Vec3 way = direction_to(here, guardian->position);
    auto& steps = mind.combat.steps;
    if (here.now() >= steps.next_side) {
        steps.side = -steps.side;
        steps.next_side = here.now() + 60 + mind.draws.fight.below(61);
    }
    const float forward = off < profile.guardian_back_off ? -1.0f : 0.0f;
    steps.way = along_floor(cross(here.self().up, way) * steps.side + way * forward, here.self().up);
    fight.run = forward < 0;
    return fight;
}

}  // namespace qv_ai::bot
