#include "qv_ai/bot/mind.hpp"

#include <algorithm>

#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_ai/bot/pair.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::sim::Command;
using qv_sim::sim::MatchPhase;

Part pick_role(const profile::Profile& profile, Stream stream) {
    const struct {
        Role role;
        float weight;
    } roles[] = {
        {Role::defend, profile.role_defend}, {Role::gather, profile.role_gather}, {Role::attack, profile.role_attack}};
    const float sum = profile.role_defend + profile.role_gather + profile.role_attack;
    if (!(sum > 0)) return {};
    float at = stream.unit() * sum;
    const float sets_out = stream.unit();
    for (const auto& [role, weight] : roles) {
        if (weight > 0 && at < weight) return {role, sets_out};
        at -= weight;
    }
    return {Role::attack, sets_out};
}

// The more enemies are alive per lit room, the more careful a bot is.
float caution_of(const Here& here) {
    const auto& profile = here.profile;
    const float rooms = static_cast<float>(std::max<std::size_t>(here.seen.lit.size(), 1));
    const float density = static_cast<float>(here.seen.living_enemies) / rooms;
    const float span = std::max(profile.caution_full - profile.caution_density, 0.001f);
    return profile.caution_max * std::clamp((density - profile.caution_density) / span, 0.0f, 1.0f);
}

// After a death the bot keeps its role and its random streams, but none of what it knew.
void begin_life(Mind& mind) {
    Mind fresh{.part = mind.part, .draws = mind.draws};
    fresh.memory.span = mind.memory.span;
    fresh.plans.fight_began = mind.plans.fight_began;
    fresh.plans.wanted = true;
    fresh.hands.trigger.shots = mind.hands.trigger.shots;
    mind = std::move(fresh);
}

bool has_turn(const Here& here, Tick period) { return (here.now() + here.self().number) % period == 0; }

// What a route may cost now.
void set_route_options(Mind& mind, const Here& here) {
    auto& walk = mind.walk;
    const float health = hp(here.self().health);
    const Mode mode = mind.tactic.mode;
    const bool flees = mode == Mode::retreat;
    walk.in_hurry = flees || mind.goal.kind == GoalKind::escape;
    walk.chases = mode == Mode::close_in || mode == Mode::hunt || mode == Mode::rush ||
                  (mode == Mode::none && mind.goal.kind == GoalKind::hunt);
    const float chase = here.profile.phase_chase_health;
    walk.may_phase =
        has_trait(here, qv_sim::config::RaceTrait::WallPhase) && (flees ? health < here.profile.phase_retreat_health
                                                                  : walk.chases ? chase == 0 || health > chase
                                                                                : true);
}

bool walks_to_goal(const Mind& mind, const Here& here) {
    const auto& goal = mind.goal;
    if (goal.kind == GoalKind::escape || (goal.kind == GoalKind::twist && goal.urgent) || is_raise_nearly_done(here))
        return true;
    return !mind.tactic.to && (mind.tactic.mode == Mode::none || mind.tactic.mode == Mode::keep_away);
}

void note_room(Mind& mind, const Here& here) {
    auto& entered = mind.entered;
    if (entered.room == here.self().room) return;
    entered = {here.self().room, entered.room, mind.walk.to, here.now()};
}

// What a bot sees behind a gate may change its mind at once. It still goes on for a moment, so as not to turn back and
// forth in the gate, unless it is hit there.
bool turns_back(const Mind& mind, const Here& here, const Spot& to) {
    constexpr Tick second_thoughts = 75;
    const auto& entered = mind.entered;
    const Tick since = here.now() - entered.at;
    return since < second_thoughts && entered.heading && entered.heading->room != entered.from &&
           mind.goal.kind != GoalKind::escape && to.room != entered.room &&
           first_room_to(mind.ways, to.room) == entered.from && !hit_within(mind.memory, here.now(), since);
}

// Where to walk. Even a bot that wants to stay leaves ground that hurts it.
std::optional<Spot> destination(const Mind& mind, const Here& here) {
    const auto& wanted = walks_to_goal(mind, here) ? mind.goal.to : mind.tactic.to;
    if (wanted) return nearest_safe_spot(here, turns_back(mind, here, *wanted) ? *mind.entered.heading : *wanted);
    const Spot own = own_spot(here);
    return is_harmful(here, own) ? std::optional(nearest_safe_spot(here, own)) : std::nullopt;
}

Command think_while_fallen(Mind& mind, const Here& here) {
    Command command;
    mind.plans.wanted = true;
    mind.tactic = {};
    mind.goal = {};
    if (has_turn(here, 30) || is_outdated(mind.ways, here)) find_ways(mind.ways, here);
    mind.walk.in_hurry = true;
    act(mind, here, follow(mind.walk, mind.ways, mind.memory, here, crawl_to(mind, here)), command);
    return command;
}

}  // namespace

Mind new_mind(const profile::Profile& profile, Tick memory_span, std::uint64_t seed, FighterId fighter) {
    const auto stream = [&](int shift) {
        return Stream::from_seed(seed, static_cast<std::uint8_t>(fighter + shift) + std::uint64_t{17});
    };
    Mind mind{.part = pick_role(profile, stream(-64)), .draws = {stream(0), stream(64), stream(-96)}};
    mind.memory.span = memory_span;
    return mind;
}

Command think(Mind& mind, const Here& here) {
    Command command;
    if (!here.self().in_play) {
        if (!mind.ways.rooms.empty()) begin_life(mind);
        return command;
    }
    if (!here.self().ability) command.ability = qv_sim::config::Ability::Shield;
    take_in(mind.memory, here);
    note_room(mind, here);
    const bool news = watch_mate(mind, here);
    if (here.self().fallen) return think_while_fallen(mind, here);

    mind.caution = caution_of(here);
    // The first plan waits for the bot's turn, so that not all think at once.
    const bool never = mind.ways.rooms.empty();
    const bool is_new = is_outdated(mind.ways, here) || mind.ways.from != here.self().room;
    if (has_turn(here, 30) || (!never && (is_new || mind.plans.wanted || news || mind.walk.stuck))) {
        mind.plans.wanted = false;
        mind.goal = decide(mind, here);
        mind.walk.stuck = false;
    }
    if (mind.ways.rooms.empty()) return command;
    if (has_turn(here, 6)) mind.tactic = fight(mind, here);

    set_route_options(mind, here);
    act(mind, here, follow(mind.walk, mind.ways, mind.memory, here, destination(mind, here)), command);
    return command;
}

Activity activity_of(const Mind& mind) {
    const auto& tactic = mind.tactic;
    const auto& goal = mind.goal;
    const bool fights = tactic.mode != Mode::none && goal.kind != GoalKind::escape;
    Activity activity{.name = qv_base::name_of(goal.kind), .aim = mind.hands.aim.point, .target = tactic.target};
    activity.detail = goal.why;
    if (fights) {
        activity.name = activity.detail = qv_base::name_of(tactic.mode);
        if (tactic.mode < Mode::retreat) activity.name = "fight";
        if (tactic.manner != Manner::none) activity.name = qv_base::name_of(tactic.manner);
    } else if (goal.settled && goal.look_first) {
        activity.name = "peek";
    } else if (goal.settled && is_cautious(mind)) {
        activity.name = "hold";
    }
    const auto& to = mind.walk.to ? mind.walk.to : goal.to;
    if (to) activity.room = to->room;
    activity.waiting = fights
                           ? tactic.mode == Mode::cover || tactic.mode == Mode::peek || tactic.mode == Mode::retreat ||
                                 tactic.hold_fire || (tactic.mode == Mode::rearm && mind.walk.arrived)
                           : goal.settled;
    return activity;
}

}  // namespace qv_ai::bot
