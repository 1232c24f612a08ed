#include "qv_ai/bot/fight.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_ai/bot/cover.hpp"
#include "qv_ai/bot/ground.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_ai/bot/pair.hpp"
#include "qv_ai/bot/spots.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/grid.hpp"

// Ten times a second: whom to fight, and how. The rules stand at the end; the first that has an answer decides.
namespace qv_ai::bot {

namespace {

using qv_sim::config::Biome;
using qv_sim::config::RaceTrait;
constexpr float infinite = std::numeric_limits<float>::infinity();
constexpr float cover_reach = 6, peek_cover_reach = 3;
constexpr float at_spot = 1.5f;
constexpr float far_off = 25;  // a bot without rounds doesn't flee from enemies beyond this, metres
constexpr Tick cover_watch = 150;

// ---- The weapon ----

Weapon choose_weapon(const Here& here, const Track& target, float distance) {
    const auto& profile = here.profile;
    const Weapon in_hand = here.self().in_hand;
    Weapon wanted = weapon_for(here, distance);
    const float speed = length(target.last().velocity);
    if (wanted == Weapon::Pistol && speed > 1 && distance > profile.shotgun_range &&
        rounds_of(here, Weapon::Rifle) > 0) {
        const auto time = [&](Weapon weapon) {
            return kill_time(here, marksman(profile), {weapon, distance, health_of(here, target), speed});
        };
        if (time(Weapon::Rifle) < time(Weapon::Pistol)) wanted = Weapon::Rifle;
    }
    // While the railgun rests, another gun can fire.
    if (wanted == Weapon::Railgun && profile.rail_gap > 0) {
        const Tick rest = here.self().cooling[static_cast<std::size_t>(Weapon::Railgun)];
        const Tick switching = here.config.weapons.switch_time;
        const bool long_rest =
            in_hand == Weapon::Railgun ? rest >= std::max(ticks(profile.rail_gap), 2 * switching) : rest > switching;
        if (long_rest)
            for (const Weapon other : {Weapon::AutoRifle, Weapon::Shotgun, Weapon::Rifle, Weapon::Pistol}) {
                if (other == Weapon::Shotgun && distance > profile.shotgun_range) continue;
                if (other == Weapon::Rifle && distance < profile.rifle_range) continue;
                if (loaded_of(here, other) > 0) return other;
            }
    }
    // A small change of distance is no reason to change the gun.
    const bool still_good =
        weapon_for(here, distance * 0.8f) == in_hand || weapon_for(here, distance * 1.25f) == in_hand;
    return still_good && loaded_of(here, in_hand) > 0 ? in_hand : wanted;
}

// ---- Weighing ----

// Geodes are brave at home while their skin is whole.
float courage_of(const Here& here) {
    const bool brave = has_trait(here, RaceTrait::CrystalSkin) && is_home(here, here.self().room) &&
                       here.self().skin_ready_at <= here.now();
    return brave ? here.profile.skin_courage : 1;
}

// Whether a fight would lead the bot away from its mate.
bool leads_from_mate(const Here& here, const Track& target) {
    const auto* mate = mate_of(here);
    return mate && mate->room != target.spot.room;
}

Duel weigh(const Mind& mind, const Here& here, const Track& target) {
    const auto& profile = here.profile;
    const auto& combat = mind.combat;
    Duel duel{.target = target, .middle = body_middle(here, target), .seen = target.seen_now};
    duel.distance = distance(here.self().eye, duel.middle);
    duel.open = (is_bold(here) && !leads_from_mate(here, target)) || has_to_attack(here) || target.damage > 0 ||
                target.spot.room == here.self().room || combat.met_in_room == target.fighter;
    duel.under_fire = hit_within(mind.memory, here.now(), just_now);
    duel.armed = !target.fallen;
    duel.weapon = choose_weapon(here, target, duel.distance);
    duel.busy = is_busy(here);

    const std::uint32_t loaded = loaded_of(here, duel.weapon), rounds = rounds_of(here, duel.weapon);
    const auto* gun = here.config.weapons.firearm(duel.weapon);
    duel.dry = loaded == 0;
    duel.wants_reload = gun && rounds > loaded && loaded <= gun->magazine / 4;

    duel.kill = kill_time(here, marksman(profile), {duel.weapon, duel.distance, health_of(here, target)});
    duel.killed = duel.armed ? kill_time(here, {}, {target.in_hand, duel.distance, hp(here.self().health)}) : infinite;
    // The bold don't ask whether the fight is worth it.
    if (is_bold(here)) return duel;
    duel.losing = duel.kill > duel.killed * blended(mind, profile.fight_odds, profile.end_fight_odds);
    if (duel.under_fire || !duel.armed || has_to_attack(here)) return duel;
    const float courage = courage_of(here);
    duel.too_long = duel.kill > profile.engage_time * courage;
    duel.holds_fire = duel.seen && (!duel.open || is_cautious(mind)) &&
                      duel.kill > blended(mind, profile.ambush_time, profile.end_ambush_time) * courage;
    return duel;
}

// ---- Rules ----

bool is_near(const Here& here, const std::optional<Spot>& spot) {
    return spot && spot->room == here.self().room && length(spot->at - own_spot(here).at) < at_spot;
}

void take_cover(Mind& mind, const Here& here, Tactic& tactic, const Duel& duel) {
    mind.combat.meeting.took_cover = true;
    // Where the dead come back there is less to lose, so only bots that chose cover for this meeting stay in it.
    const bool waits = mind.combat.meeting.cover || !qv_sim::config::traits_of(here.seen.mode).by_kills;
    mind.combat.watch = {*tactic.to, waits ? here.now() + cover_watch : 0};
    tactic.hold_fire = duel.holds_fire;
    tactic.run = duel.under_fire;
}

std::optional<Tactic> go_on_peeking(Mind& mind, const Here& here, const Duel& duel) {
    const auto spot = peek(mind, here, duel.seen);
    if (!spot) return {};
    Tactic tactic = against(duel, Mode::peek, spot);
    tactic.run = true;
    tactic.hold_fire = mind.combat.peek.phase == Peek::Phase::hidden && !duel.seen;
    tactic.reload = tactic.hold_fire && duel.wants_reload;
    return tactic;
}

// Goes on with the move that a stalemate forced until it is done.
std::optional<Tactic> continue_forced_move(Mind& mind, const Here& here, const Duel& duel) {
    auto& forced = mind.combat.forced;
    if (forced.push == Push::none) return {};
    const Tick age = here.now() - forced.since;
    const bool over = here.now() >= forced.until || forced.against != duel.target.fighter;
    const bool in_range = duel.seen && duel.distance <= preferred_distance(here.profile, duel.weapon) &&
                          mind.hands.trigger.last_shot >= forced.since;
    std::optional<Tactic> move;
    if (!over) switch (forced.push) {
            case Push::peek: move = go_on_peeking(mind, here, duel); break;
            case Push::flank:
                if (!is_near(here, forced.to)) move = against(duel, Mode::close_in, forced.to);
                break;
            case Push::stand:
                if (age < 12 || (!in_range && !mind.walk.stuck)) move = against(duel, Mode::close_in, duel.target.spot);
                break;
            case Push::leave:
                if (is_near(here, forced.to) || mind.combat.answers == duel.target.fighter) break;
                move = against(duel, duel.under_fire ? Mode::retreat : Mode::close_in, forced.to);
                move->hold_fire = !duel.under_fire;
                break;
            case Push::none: break;
        }
    if (!move) {
        forced.push = Push::none;
        return {};
    }
    if (forced.push != Push::peek) move->run = !duel.seen || duel.under_fire;
    return move;
}

std::optional<Tactic> hide_from_bad_odds(Mind& mind, const Here& here, const Duel& duel) {
    if (!duel.seen || has_to_attack(here) || !(duel.losing || duel.too_long || duel.holds_fire)) return {};
    if (is_frozen(mind, here)) return {};
    const auto cover = find_cover(mind, here, duel.target.last().position, cover_reach);
    if (!cover) return {};
    Tactic tactic = against(duel, Mode::cover, cover);
    take_cover(mind, here, tactic, duel);
    return tactic;
}

std::optional<Tactic> reload_in_cover(Mind& mind, const Here& here, const Duel& duel) {
    if (!duel.seen || !duel.wants_reload || !mind.combat.meeting.cover || !(duel.dry || !duel.under_fire)) return {};
    const auto cover = find_cover(mind, here, duel.target.last().position, cover_reach);
    if (!cover) return {};
    Tactic tactic = against(duel, Mode::cover, cover);
    take_cover(mind, here, tactic, duel);
    tactic.reload = true;
    return tactic;
}

std::optional<Tactic> peek_from_cover(Mind& mind, const Here& here, const Duel& duel) {
    const bool railgun_rests = here.self().in_hand == Weapon::Railgun &&
                               here.self().cooling[static_cast<std::size_t>(Weapon::Railgun)] > 60 &&
                               duel.weapon == Weapon::Railgun;
    const bool wants = railgun_rests ? mind.combat.meeting.rail_peek : mind.combat.meeting.peek;
    if (!wants || !duel.seen || duel.wants_reload || duel.holds_fire || has_to_attack(here) || !duel.armed) return {};
    if (duel.distance < 8 || here.self().in_hand != duel.weapon) return {};
    // The bold hide only once they are hit.
    if (is_bold(here) && !duel.under_fire) return {};
    if (duel.under_fire && duel.killed * 0.8f > duel.kill) return {};
    if (decides_to_assault(mind, here, duel)) return {};
    const auto cover = find_cover(mind, here, duel.target.last().position, peek_cover_reach);
    if (!cover || !start_peek(mind, here, duel, *cover)) return {};
    mind.combat.forced = {Push::peek, duel.target.fighter, cover, here.now(), here.now() + 480};
    return go_on_peeking(mind, here, duel);
}

// ---- Stalemates ----

bool is_stalemate(const Mind& mind, const Here& here, const Duel& duel) {
    const auto& combat = mind.combat;
    if (duel.distance > 30 || duel.busy || duel.target.fallen) return false;
    const bool blocked = combat.blocked_since && here.now() - *combat.blocked_since > ticks(here.profile.lof_patience);
    const bool near = duel.seen || duel.target.spot.room == here.self().room || duel.under_fire;
    return blocked || (near && here.now() - combat.acted_at > ticks(here.profile.stall_time));
}

bool wants_to_attack(Mind& mind, const Here& here, const Duel& duel) {
    const bool draw = mind.draws.fight.unit() < here.profile.resolve;
    if (has_to_attack(here)) return true;
    if (hp(here.self().health) < here.profile.retreat_health + 10) return false;
    const bool heard =
        find_cue(mind.memory, here.now(), [&](const Cue& cue) { return here.now() - cue.tick <= just_now; });
    // Assumes that both aim equally well: weapons, health and distance decide.
    const float kill = kill_time(here, {}, {duel.weapon, duel.distance, health_of(here, duel.target)});
    return draw && kill <= duel.killed && (duel.seen || heard);
}

// A place to the side from which the target can be hit.
std::optional<Spot> flank(Mind& mind, const Here& here, const Duel& duel) {
    const Spot own = own_spot(here);
    const Vec2 way = duel.target.spot.room == own.room ? duel.target.spot.at - own.at
                                                       : floor_coords(here, own.room, duel.middle) - own.at;
    const float size = std::max(length(way), 0.1f);
    const float first = mind.draws.fight.coin() ? 1.0f : -1.0f;
    const auto& grid = *here.site.arena.grids[own.room];
    for (const float side : {first, -first})
        for (const float off : {3.0f, 5.0f, 7.0f}) {
            const Vec2 across{-way.y / size * side, way.x / size * side};
            const Spot spot{own.room, own.at + across * off + way * (off / size * 0.5f)};
            if (!qv_sim::nav::on_floor(grid, spot.at) || !qv_sim::nav::free_at(grid, spot.at)) continue;
            if (!is_harmful(here, spot) && has_fire_line(here, spot, duel.target)) return spot;
        }
    return {};
}

// Waits a little in cover for the target to come round the corner.
std::optional<Tactic> watch_from_cover(Mind& mind, const Here& here, const Duel& duel) {
    const auto& watch = mind.combat.watch;
    if (duel.seen || has_to_attack(here) || here.now() >= watch.until || watch.at.room != here.self().room) return {};

    Tactic tactic = against(duel, Mode::cover, watch.at);
    tactic.reload = duel.wants_reload;
    return tactic;
}

std::optional<Tactic> force_a_move(Mind& mind, const Here& here, const Duel& duel) {
    if (!is_stalemate(mind, here, duel)) return {};
    auto& forced = mind.combat.forced;
    const Tick time = 90 + mind.draws.fight.below(151);
    const bool attack = wants_to_attack(mind, here, duel), peeks = mind.draws.fight.unit() < here.profile.peek_will;
    forced = {Push::stand, duel.target.fighter, {}, here.now(), here.now() + time};
    mind.combat.acted_at = here.now();
    mind.combat.blocked_since.reset();
    if (!attack) {
        forced.to = choose_retreat(mind, here, duel.target.last().position, true, mind.combat.meeting.cover);
        if (forced.to) forced.push = Push::leave;
    } else if (peeks && start_peek(mind, here, duel, own_spot(here))) {
        forced.push = Push::peek;
        forced.until = here.now() + 480;
    } else if (mind.draws.fight.coin() && (forced.to = flank(mind, here, duel))) {
        forced.push = Push::flank;
    }
    return continue_forced_move(mind, here, duel);
}

// ---- The fight itself ----

// Under fire the bot fights before it raises its mate, unless it is too hurt for that. Otherwise it goes to the mate,
// or stays there, and only fires at the enemies that it sees.
std::optional<Tactic> help_mate(const Mind& mind, const Here& here, const Duel& duel) {
    const auto& duo = here.profile.duo;
    // A raise is pointless while an enemy shoots at the mate: that one comes first.
    const bool in_vain = mind.mate.fell_at_once || within(here.now(), mind.mate.hurt_at, just_now);
    if (in_vain && duel.seen && duel.armed) return {};
    const bool under_fire = hit_within(mind.memory, here.now(), ticks(duo.raise_calm));
    if (mind.goal.kind != GoalKind::raise || (under_fire && hp(here.self().health) >= duo.raise_retreat_health))
        return {};
    return against(duel, Mode::keep_away);
}

// On its way to a mate in another room a bot neither hides nor stays for a fight, unless it is shot at.
std::optional<Tactic> join_mate(const Mind& mind, const Here& here, const Duel& duel) {
    const bool apart = mind.goal.kind == GoalKind::follow && mind.goal.to && mind.goal.to->room != here.self().room;
    return apart && !duel.under_fire ? std::optional(against(duel, Mode::keep_away)) : std::nullopt;
}

// While the statue draws the fire, its spirit closes in unharmed and saves its one strong blow for close range.
std::optional<Tactic> strike_as_spirit(const Here& here, const Duel& duel) {
    const bool is_spirit = here.self().race == qv_sim::config::Race::Reptilians && here.self().ultimate_runs;
    if (!is_spirit || !duel.seen) return {};
    Tactic tactic = against(duel, Mode::close_in, duel.target.spot);
    tactic.run = true;
    tactic.hold_fire = duel.distance > here.profile.shotgun_distance;
    return tactic;
}

std::optional<Tactic> engage(Mind& mind, const Here& here, const Duel& duel) {
    if (!duel.seen) return {};
    if (!duel.open && !duel.under_fire) {
        Tactic away = against(duel, Mode::keep_away);
        away.hold_fire = duel.holds_fire;
        return away;
    }
    const float wanted = preferred_distance(here.profile, duel.weapon);
    Tactic tactic = against(duel, Mode::hold);
    tactic.hold_fire = duel.holds_fire;
    tactic.crouch = mind.combat.meeting.crouch && duel.distance >= here.profile.stop_distance;
    const bool hidden = here.self().concealed && duel.weapon != Weapon::Shotgun;
    // Once near enough, it doesn't follow the target's every step.
    const float slack = mind.tactic.mode == Mode::hold && duel.weapon != Weapon::Sword ? 2.0f : 0.0f;
    if (duel.distance > wanted + slack && !hidden) {
        tactic.mode = duel.weapon == Weapon::Sword ? Mode::rush : Mode::close_in;
        tactic.to = duel.target.spot;
        tactic.run = duel.weapon == Weapon::Sword ||
                     (duel.weapon == Weapon::Shotgun && duel.distance > here.profile.shotgun_range + 1);
    }
    return tactic;
}

std::optional<Tactic> pursue(Mind& mind, const Here& here, const Duel& duel) {
    if (duel.seen) return {};
    // A target that vanished only a moment ago is no reason to run after it.
    if (mind.tactic.mode == Mode::hold && here.now() - duel.target.last().tick < blink)
        return against(duel, Mode::hold);
    if (mind.combat.answers == duel.target.fighter) return against(duel, Mode::close_in, duel.target.spot);
    const bool healthy = hp(here.self().health) >= here.profile.hunt_health && !mind.combat.meeting.took_cover;
    if (!duel.open || (!healthy && !has_to_attack(here))) return against(duel, Mode::none);
    // Only the plan leads into other rooms: it knows how far a hunt may go.
    const bool far = duel.target.spot.room != here.self().room && mind.goal.kind != GoalKind::hunt;
    return against(duel, far ? Mode::none : Mode::hunt, far ? std::nullopt : std::optional(duel.target.spot));
}

// ---- Without rounds ----

std::optional<Tactic> fight_without_rounds(Mind& mind, const Here& here, const Duel& duel) {
    if (all_rounds(here) > 0) return {};
    if (has_trait(here, RaceTrait::LavaProof) && is_home(here, here.self().room) && duel.distance >= 8)
        if (const auto lava = find_lava(mind, here, here.self().room, 10)) return against(duel, Mode::rearm, lava);
    const auto rounds = nearest_loot(mind, here, {.guns = true, .steps = here.profile.dry_reach});
    const bool easy_prey =
        duel.target.in_hand == Weapon::Sword || !rounds || fires_at_others(mind.memory, here, duel.target);
    const float reach = has_to_attack(here) ? infinite : here.profile.melee_rush * (easy_prey ? 2.0f : 1.0f);
    // An enemy who disappears round a corner is still rushed at, or fled from, for a while.
    const auto goes_on = [&](Mode mode, Tick span) {
        return duel.seen || (mind.tactic.mode == mode && here.now() - duel.target.last().tick <= span);
    };
    const bool at_hand = duel.target.spot.room == here.self().room || goes_on(Mode::rush, 3 * blink);
    Tactic tactic = against(duel, Mode::rush, duel.target.spot);
    tactic.weapon = Weapon::Sword;
    tactic.run = true;
    if (at_hand && (duel.distance <= reach ||
                    (rounds && duel.distance <= 2 * reach && duel.distance < metres_to(mind.ways, here, *rounds) / 2)))
        return tactic;
    const bool near = duel.distance < far_off || duel.under_fire;
    if (!rounds && near && goes_on(Mode::retreat, ticks(here.profile.retreat_time))) {
        tactic.mode = Mode::retreat;
        tactic.to = choose_retreat(mind, here, duel.target.last().position, true, mind.combat.meeting.cover);
        return tactic;
    }
    tactic.mode = rounds ? Mode::rearm : Mode::none;
    tactic.to = rounds;
    return tactic;
}

using Rule = std::optional<Tactic> (*)(Mind&, const Here&, const Duel&);
constexpr Rule rules[] = {
    fight_without_rounds, continue_forced_move, use_ground,       force_a_move, hide_from_bad_odds,
    reload_in_cover,      peek_from_cover,      watch_from_cover, engage,       pursue,
};

// ---- Without a target ----

bool wants_rounds(const Here& here, Weapon weapon, std::uint32_t enough) {
    const std::uint32_t loaded = loaded_of(here, weapon);
    return loaded < enough && rounds_of(here, weapon) > loaded;
}

// Holds the gun that suits an enemy at the gate and keeps it full; then reloads the empty ones.
Tactic idle_tactic(const Here& here) {
    constexpr float to_the_gate = 14;
    Tactic tactic{.distance = infinite, .weapon = weapon_for(here, to_the_gate)};
    const auto* gun = here.config.weapons.firearm(tactic.weapon);
    tactic.reload = gun && wants_rounds(here, tactic.weapon, gun->magazine);
    for (const auto& [weapon, firearm] : here.config.weapons.firearms) {
        if (tactic.reload || !wants_rounds(here, weapon, 1)) continue;
        tactic.weapon = weapon;
        tactic.reload = true;
    }
    return tactic;
}

// A goal on the other side of a turning layer has to wait.
void drop_unreachable_goal(const Mind& mind, Tactic& tactic) {
    if (!tactic.to || std::isfinite(mind.ways.rooms[tactic.to->room].metres)) return;
    tactic.to.reset();
    if (tactic.mode == Mode::close_in || tactic.mode == Mode::hunt) tactic.mode = Mode::hold;
    tactic.manner = Manner::none;
}

}  // namespace

Tactic against(const Duel& duel, Mode mode, std::optional<Spot> to) {
    return {.mode = mode,
            .target = duel.target.fighter,
            .seen = duel.seen,
            .distance = duel.distance,
            .to = to,
            .weapon = duel.weapon,
            .reload = duel.wants_reload && (!duel.seen || duel.dry)};
}

Tactic fight(Mind& mind, const Here& here) {
    mind.combat.steps.way = {};
    const Track* target = pick_target(mind, here);
    if (auto tactic = face_guardian(mind, here, target && target->seen_now)) return *tactic;
    if (target) {
        const Duel duel = weigh(mind, here, *target);
        if (auto tactic = strike_as_spirit(here, duel)) return *tactic;
        if (auto tactic = help_mate(mind, here, duel)) return *tactic;
        if (auto tactic = join_mate(mind, here, duel)) return *tactic;
    }
    // A bot doesn't leave its fallen mate to an enemy in sight.
    const bool stands_by = mind.goal.kind == GoalKind::raise && target && target->seen_now;
    if (!stands_by)
        if (auto tactic = retreat(mind, here, target)) return *tactic;
    if (!target) return idle_tactic(here);

    const Duel duel = weigh(mind, here, *target);
    if (duel.seen && target->spot.room == here.self().room) mind.combat.met_in_room = target->fighter;
    for (const Rule rule : rules) {
        auto tactic = rule(mind, here, duel);
        if (!tactic) continue;
        if (tactic->mode == Mode::hold || tactic->mode == Mode::close_in)
            *tactic = with_manner(mind, here, duel, *tactic);
        drop_unreachable_goal(mind, *tactic);
        return *tactic;
    }
    return against(duel, Mode::none);
}

}  // namespace qv_ai::bot
