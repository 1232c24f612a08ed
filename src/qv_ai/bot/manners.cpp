#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/ground.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/grid.hpp"

// How a bot moves in a firefight: it assaults, steps from side to side, or crouches for bursts.
namespace qv_ai::bot {

namespace {

constexpr Tick shortest_side = 24;  // ticks; a blocked sidestep doesn't change sides sooner
constexpr float step_length = 1.5f;

// ---- Steps ----

bool is_clear(const Here& here, Vec3 way) {
    if (way == Vec3{}) return false;
    const Spot own = own_spot(here);
    const auto& grid = *here.site.arena.grids[own.room];
    const Vec2 to = floor_coords(here, own.room, here.self().position + way * step_length);
    if (!qv_sim::nav::line_free(grid, own.at, to)) return false;
    if (!is_on_cross(here, own.at, 0.8f) && is_on_cross(here, to, 0.8f)) return false;
    const Spot end{own.room, to}, middle{own.room, (own.at + to) * 0.5f};
    if (is_harmful(here, end) || is_harmful(here, middle)) return false;
    const bool wades = zone_of(here, end) == ZoneKind::Water && here.self().zone != ZoneKind::Water;
    return !wades || has_trait(here, qv_sim::config::RaceTrait::WaterWalker);
}

void switch_side(Mind& mind, const Here& here) {
    auto& steps = mind.combat.steps;
    const Tick least = std::max<Tick>(ticks(here.profile.strafe_min), 1), most = ticks(here.profile.strafe_max);
    steps.side = -steps.side;
    steps.last_side = here.now();
    steps.next_side = here.now() + least + mind.draws.fight.below(qv_base::ticks_between(least, most) + 1);
}

// Across the line to the target, and by `forward` towards it.
Vec3 across(const Here& here, Vec3 to_target, float side, float forward) {
    return along_floor(cross(here.self().up, to_target) * side + to_target * forward, here.self().up);
}

// Two bots that sidestep on opposite sides of a rock would never hit each other.
bool keeps_sight(const Here& here, const Duel& duel, Vec3 way) {
    const auto sees = [&](Vec3 eye) {
        return qv_sim::arena::line_clear(here.site, qv_sim::arena::For::Sight, eye, duel.middle);
    };
    return sees(here.self().eye + way * step_length) || !sees(here.self().eye);
}

// A step to one side; if something is in the way, to the other side, back or forwards.
Vec3 sidestep(Mind& mind, const Here& here, const Duel& duel, Vec3 to_target, float forward) {
    auto& steps = mind.combat.steps;
    if (here.now() >= steps.next_side) switch_side(mind, here);
    const Vec3 way = across(here, to_target, steps.side, forward);
    if (is_clear(here, way) && keeps_sight(here, duel, way)) return way;
    if (here.now() - steps.last_side >= shortest_side) {
        const Vec3 other_way = across(here, to_target, -steps.side, forward);
        if (is_clear(here, other_way) && keeps_sight(here, duel, other_way)) {
            switch_side(mind, here);
            return other_way;
        }
    }
    for (const Vec3 straight : {-to_target, to_target})
        if (is_clear(here, straight) && keeps_sight(here, duel, straight)) return straight;
    if (is_clear(here, way)) return way;
    steps.pause_until = here.now() + 90;
    return {};
}

// Back from a sword or a shotgun, forwards to a target beyond the gun's best distance.
float forward_share(const Here& here, const Duel& duel) {
    const float wanted = preferred_distance(here.profile, duel.weapon);
    const bool fears = duel.target.in_hand == Weapon::Sword || duel.target.in_hand == Weapon::Shotgun;
    const float keep = duel.weapon == Weapon::Rifle ? here.profile.rifle_keep : here.profile.shotgun_range + 2;
    if (duel.weapon != Weapon::Sword && fears && duel.distance < std::min(wanted, keep)) return -0.6f;
    if (duel.weapon != Weapon::Sword && duel.distance < 3) return -0.6f;
    return duel.distance > wanted + 1 ? 0.7f : 0;
}

// ---- The automatic rifle ----

struct Odds {
    float share = 0;       // the bot's time to kill over the enemy's, at the end of an assault
    bool stopped = false;  // the enemy has stopped firing
};
Odds odds_of(const Mind& mind, const Here& here, const Duel& duel) {
    const float distance = here.profile.assault_distance;
    const float own =
        kill_time(here, marksman(here.profile), {Weapon::AutoRifle, distance, health_of(here, duel.target)});
    const float theirs = kill_time(here, {}, {duel.target.in_hand, distance, hp(here.self().health)});
    if (!duel.armed) return {};
    return {theirs > 0 ? own / theirs : std::numeric_limits<float>::infinity(),
            has_stopped_firing(mind.memory, here, duel.target)};
}

Tactic assault(Mind& mind, const Here& here, const Duel& duel, Tactic tactic) {
    auto& steps = mind.combat.steps;
    tactic.mode = Mode::close_in;
    tactic.manner = Manner::assault;
    tactic.to = duel.target.spot;
    tactic.run = true;
    steps.way = {};
    if (!(here.profile.assault_weave > 0)) return tactic;
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(here.profile.assault_weave);
    steps.way = sidestep(mind, here, duel, direction_to(here, duel.target.last().position), cos / sin);
    return tactic;
}

// Crouches for some bursts, then gets up and steps aside.
bool kneels(Mind& mind, const Here& here, const Duel& duel) {
    auto& steps = mind.combat.steps;
    if (!mind.combat.meeting.crouch_bursts || (duel.distance < here.profile.crouch_from && !steps.crouched))
        return false;
    if (steps.crouched) {
        const bool shot_at = hit_within(mind.memory, here.now(), 12) && here.now() - steps.crouch_since >= 30;
        if (here.now() < steps.crouch_until && !shot_at) return true;
        steps.crouched = false;
        steps.no_crouch_until = here.now() + 36 + mind.draws.fight.below(31);
        switch_side(mind, here);
        return false;
    }
    if (here.now() < steps.no_crouch_until) return false;
    const Tick half = std::max<Tick>(ticks(here.profile.crouch_time) / 2, 1);
    steps.crouched = true;
    steps.crouch_since = here.now();
    steps.crouch_until = here.now() + half + mind.draws.fight.below(half + 1);
    return true;
}

}  // namespace

bool decides_to_assault(Mind& mind, const Here& here, const Duel& duel) {
    if (duel.weapon != Weapon::AutoRifle || here.self().in_hand != Weapon::AutoRifle) return false;
    auto& meeting = mind.combat.meeting;
    const auto& profile = here.profile;
    const bool under_way = mind.tactic.manner == Manner::assault;
    if (duel.distance <= profile.assault_distance) meeting.got_near = true;
    if (duel.distance > profile.assault_distance + 3) meeting.got_near = false;
    if (!meeting.assault || !duel.open || meeting.got_near || duel.busy || duel.wants_reload) return false;
    if (duel.distance > profile.assault_range || mind.combat.crowd >= 2) return false;
    if (duel.target.in_hand == Weapon::Sword || duel.target.in_hand == Weapon::Shotgun) return false;
    if (loaded_of(here, Weapon::AutoRifle) < (under_way ? 1u : 5u) || here.self().winded) return false;
    if (stamina_share(here) < 0.3f) return false;
    const float healthy =
        blended(mind, profile.retreat_health, profile.end_retreat_health) + (under_way ? 0.0f : 15.0f);
    if (!has_to_attack(here) && (hp(here.self().health) < healthy || is_cautious(mind))) return false;

    const auto [share, stopped] = odds_of(mind, here, duel);
    const float edge = profile.assault_edge * (stopped ? 2.0f : 1.0f);
    if (under_way && meeting.assault_start_odds) return share <= 1.25f * std::min(edge, *meeting.assault_start_odds);
    if (share > edge) return false;
    meeting.assault_start_odds = share;
    return true;
}

Tactic with_manner(Mind& mind, const Here& here, const Duel& duel, Tactic tactic) {
    auto& steps = mind.combat.steps;
    steps.way = {};
    if (!duel.seen || tactic.hold_fire || here.self().concealed) return tactic;
    const Vec3 to_target = direction_to(here, duel.target.last().position);
    const bool automatic = duel.weapon == Weapon::AutoRifle && here.self().in_hand == Weapon::AutoRifle;
    if (decides_to_assault(mind, here, duel)) return assault(mind, here, duel, tactic);
    if (automatic && kneels(mind, here, duel)) {
        tactic.manner = Manner::crouch;
        tactic.crouch = true;
        if (tactic.mode == Mode::hold) tactic.to.reset();
        return tactic;
    }
    if (tactic.mode == Mode::rush) return tactic;
    if (here.now() < steps.pause_until) {  // no room to sidestep here: it goes on to the target
        if (!tactic.to) tactic.to = duel.target.spot;
        return tactic;
    }
    if (automatic && mind.combat.meeting.strafe) tactic.manner = Manner::strafe;
    // Standing still in a firefight gets a bot hit, so with other guns it sidesteps between shots, too.
    if (tactic.mode == Mode::hold || tactic.manner == Manner::strafe) {
        steps.way = sidestep(mind, here, duel, to_target, forward_share(here, duel));
        if (!(steps.way == Vec3{})) tactic.to.reset();
    }
    return tactic;
}

}  // namespace qv_ai::bot
