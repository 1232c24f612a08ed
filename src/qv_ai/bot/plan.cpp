#include <algorithm>
#include <cmath>

#include "qv_ai/bot/ground.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_ai/bot/mind.hpp"
#include "qv_ai/bot/pair.hpp"
#include "qv_ai/bot/spots.hpp"
#include "qv_ai/bot/twist.hpp"

// Twice a second: where to be, and what for. The rules stand at the end, the most pressing first; the first that has a
// goal decides.
namespace qv_ai::bot {

namespace {

using qv_sim::config::RaceTrait;
using qv_sim::sim::MatchPhase;

constexpr Tick pickup_patience = 120;   // ticks that a bot stands at an item that it can't pick up …
constexpr Tick give_up_time = 20 * 60;  // … before it leaves it alone for this long

// ---- Roles ----

bool has_role(const Mind& mind) { return mind.part.role != Role::none; }
bool defends(const Mind& mind) { return mind.part.role == Role::defend; }

// Gatherers and attackers hold their room until their time has come.
bool roams(const Mind& mind, const Here& here) {
    if (mind.part.role != Role::gather && mind.part.role != Role::attack) return false;
    const Tick delay = ticks(here.profile.role_delay * mind.part.sets_out);
    return delay == 0 || (mind.plans.fight_began && here.now() >= *mind.plans.fight_began + delay);
}

// ---- What there is to know ----

// Whether it is where its plan led it, rather than where a fight or a look did.
bool has_arrived(const Mind& mind) { return mind.walk.arrived && mind.walk.to == mind.plans.intent.to; }

float health(const Here& here) { return hp(here.self().health); }

const Track* remembered_enemy(const Mind& mind, const Here& here) {
    const Track* newest = nullptr;
    for (const auto& track : mind.memory.tracks)
        if (!track.seen_now && is_known(mind.memory, track, here.now()) && !track.fallen &&
            (!newest || track.last().tick > newest->last().tick))
            newest = &track;
    return newest;
}

bool is_calm_at_home(const Mind& mind, const Here& here) {
    const Room own = here.self().room;
    return is_home(here, own) && is_usable(here, own) && !mind.tactic.seen && !remembered_enemy(mind, here);
}

// The present goal if it is of this kind and leads to this room, else a new one there. Healing takes a sheltered spot.
Goal goal_in(Mind& mind, const Here& here, GoalKind kind, Room room) {
    if (mind.plans.intent.kind == kind && mind.plans.intent.to && mind.plans.intent.to->room == room)
        return mind.plans.intent;
    const auto spot = kind == GoalKind::heal ? sheltered_spot : patrol_spot;
    return {.kind = kind, .to = spot(mind, here, room)};
}

Goal goal_at(const Mind& mind, GoalKind kind, const Spot& spot) {
    const bool same = mind.plans.intent.kind == kind && mind.plans.intent.to &&
                      mind.plans.intent.to->room == spot.room && length(mind.plans.intent.to->at - spot.at) < 0.6f;
    return {.kind = kind, .to = spot, .settled = same && has_arrived(mind)};
}

// The useful item that the bot went to; it may have had to stop a little short of it.
std::optional<Spot> thing_at(const Mind& mind, const Here& here, const Spot& spot) {
    std::optional<Spot> nearest;
    float least = 4.5f;
    for (const auto& loot : mind.memory.loot[spot.room]) {
        const float off = length(loot.at - spot.at);
        if (off >= least || !is_useful(here, loot.kind)) continue;
        least = off;
        nearest = Spot{spot.room, loot.at};
    }
    return nearest;
}

// An item that the bot stands at but can't pick up is left alone for a while.
void give_up_unreachable_item(Mind& mind, const Here& here) {
    auto& plans = mind.plans;
    const auto thing = mind.walk.to && mind.walk.arrived ? thing_at(mind, here, *mind.walk.to) : std::nullopt;
    if (!thing) {
        plans.stands_since.reset();
        return;
    }
    if (!plans.stands_since) plans.stands_since = here.now();
    if (here.now() - *plans.stands_since <= pickup_patience) return;
    plans.given_up = *thing;
    plans.given_up_until = here.now() + give_up_time;
    plans.stands_since.reset();
}

// ---- Out of the dark ----

std::optional<Goal> escape(Mind& mind, const Here& here) {
    if (is_usable(here, here.self().room)) return {};
    const auto room = nearest_room(mind, here, [](Room) { return true; });
    if (!room) return {};
    Goal goal = goal_in(mind, here, GoalKind::escape, *room);
    goal.urgent = true;
    return goal;
}

void choose_base(Mind& mind, const Here& here) {
    auto& base = mind.plans.base;
    if (base && is_usable(here, *base)) return;
    const auto home = nearest_room(mind, here, [&](Room room) { return is_home(here, room); });
    const bool near = home && steps_to(mind.ways, *home) <= 1;
    const bool prefers_home = has_trait(here, RaceTrait::CrystalSkin) && here.profile.skin_home_bonus > 0;
    base = near && prefers_home ? home : nearest_room(mind, here, [](Room) { return true; });
    if (!base) base = here.self().room;
}

// ---- Health ----

std::optional<Goal> heal_in_water(Mind& mind, const Here& here) {
    auto& heals = mind.plans.heals_in_water;
    if (!has_trait(here, RaceTrait::WaterWalker) || is_sudden_death(here)) return {};
    heals = is_calm_at_home(mind, here) && here.self().health < here.self().full_health &&
            (heals || health(here) < here.profile.water_heal_health);
    if (!heals) return {};
    const auto water = find_water(here);
    return water ? std::optional(goal_at(mind, GoalKind::heal, *water)) : std::nullopt;
}

std::optional<Goal> heal_at_home(Mind& mind, const Here& here) {
    if (!is_calm_at_home(mind, here)) return {};
    if (const auto grass = find_grass(here)) return goal_at(mind, GoalKind::heal, *grass);
    if (const auto water = find_water(here)) return goal_at(mind, GoalKind::heal, *water);
    Goal goal = goal_in(mind, here, GoalKind::heal, here.self().room);
    goal.settled = has_arrived(mind);
    return goal;
}

// Through a wall, home is often nearer than a medkit.
std::optional<Room> home_on_the_way(const Mind& mind, const Here& here, float metres) {
    if (!has_trait(here, RaceTrait::WallPhase)) return {};
    return nearest_room(mind, here, [&](Room room) {
        return is_home(here, room) && steps_to(mind.ways, room) == 1 && mind.ways.rooms[room].metres < metres &&
               !is_shunned(mind, here, room) && !has_enemy_in(mind.memory, here, room);
    });
}

std::optional<Goal> heal(Mind& mind, const Here& here) {
    auto& heals = mind.plans.heals;
    const auto& profile = here.profile;
    if (is_sudden_death(here) || is_end_game(here)) {
        heals = false;
        if (is_sudden_death(here) || health(here) >= profile.heal_health) return {};
        const auto medkit = nearest_loot(mind, here, {.medkits = true, .metres = 10});
        return medkit ? std::optional(goal_at(mind, GoalKind::heal, *medkit)) : std::nullopt;
    }
    if (health(here) < profile.heal_health) heals = true;
    if (health(here) >= profile.heal_until) heals = false;
    if (!heals) mind.plans.left_by_wall.reset();
    if (auto water = heal_in_water(mind, here)) return water;
    if (!heals) return {};
    if (const auto medkit = nearest_loot(mind, here, {.medkits = true, .steps = 0}))
        return goal_at(mind, GoalKind::heal, *medkit);
    if (auto home = heal_at_home(mind, here)) return home;
    if (const auto medkit = nearest_loot(mind, here, {.medkits = true, .steps = 1, .elsewhere = true})) {
        const auto home = home_on_the_way(mind, here, metres_to(mind.ways, here, *medkit));
        return home ? goal_in(mind, here, GoalKind::heal, *home) : goal_at(mind, GoalKind::heal, *medkit);
    }
    const auto home = nearest_room(mind, here, [&](Room room) {
        return is_home(here, room) && steps_to(mind.ways, room) <= 2 && !is_shunned(mind, here, room);
    });
    return home ? std::optional(goal_in(mind, here, GoalKind::heal, *home)) : std::nullopt;
}

// ---- The hunt ----

std::uint32_t hunt_reach(const Mind& mind, const Here& here) {
    if (is_end_game(here)) return out_of_reach - 1;
    if (!has_role(mind) || (!defends(mind) && !roams(mind, here))) return here.profile.hunt_reach;
    return mind.part.role == Role::attack ? here.profile.attack_hunt : 0;
}

std::optional<Goal> hunt_at(Mind& mind, const Here& here, const Spot& prey) {
    if (!is_usable(here, prey.room) || steps_to(mind.ways, prey.room) > hunt_reach(mind, here)) return {};
    return Goal{
        .kind = GoalKind::hunt, .to = nearest_free_spot(here, prey), .look_first = defends(mind) || roams(mind, here)};
}

std::optional<Goal> hunt_remembered(Mind& mind, const Here& here) {
    const Track* prey = is_bold(here) ? remembered_enemy(mind, here) : nullptr;
    return prey ? hunt_at(mind, here, prey->spot) : std::nullopt;
}

// On its way to one sound it ignores all others, but not a hit.
bool is_on_hunt(const Mind& mind, const Here& here) {
    return mind.plans.intent.kind == GoalKind::hunt && !has_arrived(mind) && !mind.walk.stuck &&
           !hit_within(mind.memory, here.now(), 60);
}

std::optional<Goal> hunt_sounds(Mind& mind, const Here& here) {
    if (!is_bold(here)) return {};
    if (is_on_hunt(mind, here)) return hunt_at(mind, here, *mind.plans.intent.to);
    if (mind.plans.intent.kind == GoalKind::hunt && has_arrived(mind)) mind.memory.cue_count = 0;  // nobody there
    const Cue* cue = find_cue(mind.memory, here.now(), [](const Cue&) { return true; });
    return cue ? hunt_at(mind, here, spot_at(here, cue->from + cue->direction * 15)) : std::nullopt;
}

// ---- Things ----

bool is_badly_armed(const Here& here) {
    if (all_rounds(here) < here.profile.ammo_low) return true;
    return std::ranges::none_of(std::array{Weapon::AutoRifle, Weapon::Shotgun, Weapon::Rifle, Weapon::Railgun},
                                [&](Weapon weapon) { return rounds_of(here, weapon) > 0; });
}

std::optional<Goal> pick_up_on_the_way(Mind& mind, const Here& here) {
    if (!(here.profile.loot_detour > 0) || is_sudden_death(here)) return {};
    Wanted wanted{.guns = true, .metres = here.profile.loot_detour};
    wanted.medkits = health(here) < here.profile.heal_until;
    auto thing = nearest_loot(mind, here, wanted);
    const float reach = here.profile.loot_detour * (here.self().grenades == 0 ? 2.0f : 1.0f);
    if (!thing) thing = nearest_loot(mind, here, {.grenades = true, .metres = reach});
    if (!thing) return {};
    const bool heals = wanted.medkits && thing == nearest_loot(mind, here, {.medkits = true, .metres = wanted.metres});
    return goal_at(mind, heals ? GoalKind::heal : GoalKind::arm, *thing);
}

std::optional<Goal> forge(Mind& mind, const Here& here) {
    if (!has_trait(here, RaceTrait::LavaProof) || all_rounds(here) >= here.profile.ammo_low) return {};
    const std::uint32_t reach = all_rounds(here) == 0 ? here.profile.forge_reach : 0;
    const auto room =
        nearest_room(mind, here, [&](Room at) { return is_home(here, at) && steps_to(mind.ways, at) <= reach; });
    const auto lava = room ? find_lava(mind, here, *room, 100) : std::nullopt;
    return lava ? std::optional(goal_at(mind, GoalKind::arm, *lava)) : std::nullopt;
}

// A hurt Robot at home forges rounds first when it lacks those more than health.
std::optional<Goal> forge_before_healing(Mind& mind, const Here& here) {
    if (!mind.plans.heals || !is_calm_at_home(mind, here)) return {};
    const float rounds = static_cast<float>(all_rounds(here)) / static_cast<float>(std::max(here.profile.ammo_low, 1u));
    return rounds < health(here) / std::max(here.profile.heal_until, 1.0f) ? forge(mind, here) : std::nullopt;
}

std::optional<Goal> arm(Mind& mind, const Here& here) {
    if (!is_badly_armed(here)) return {};
    if (const auto gun = nearest_loot(mind, here, {.guns = true})) return goal_at(mind, GoalKind::arm, *gun);
    if (auto goal = forge(mind, here)) return goal;
    const std::uint32_t steps = all_rounds(here) == 0 ? std::max(here.profile.dry_reach, 1u) : 1;
    const auto gun = nearest_loot(mind, here, {.guns = true, .steps = steps, .elsewhere = true});
    return gun ? std::optional(goal_at(mind, GoalKind::arm, *gun)) : std::nullopt;
}

std::optional<Goal> gather(Mind& mind, const Here& here) {
    if (mind.part.role != Role::gather || !roams(mind, here) || is_end_game(here)) return {};
    const bool hurt = health(here) < here.profile.heal_until;
    const auto thing =
        nearest_loot(mind, here, {.guns = true, .grenades = true, .medkits = hurt, .steps = 1, .elsewhere = true});
    if (!thing || is_shunned(mind, here, thing->room)) return {};
    Goal goal = goal_at(mind, GoalKind::arm, *thing);
    goal.look_first = true;
    return goal;
}

// ---- The rounds ----

// Humans wait hidden in grass, but not for ever.
std::optional<Goal> wait_in_grass(Mind& mind, const Here& here) {
    auto& plans = mind.plans;
    if (roams(mind, here) || is_end_game(here) || here.now() < plans.no_grass_until) return {};
    const auto grass = find_grass(here);
    if (!grass) return {};
    if (plans.grass_seen + 60 < here.now()) plans.grass_since = here.now();
    plans.grass_seen = here.now();
    const Tick longest = ticks(here.profile.grass_wait_max);
    if (here.now() - plans.grass_since >= longest) {
        plans.no_grass_until = qv_base::add_ticks(here.now(), longest);
        return {};
    }
    return goal_at(mind, GoalKind::patrol, *grass);
}

std::uint32_t patrol_reach(const Mind& mind, const Here& here) {
    if (is_end_game(here)) return out_of_reach - 1;
    if (defends(mind)) return 0;
    return roams(mind, here) ? 1 : here.profile.patrol_reach;
}

bool may_patrol(const Mind& mind, const Here& here, Room room) {
    const bool holds = !roams(mind, here) || is_end_game(here);
    const Room from = holds ? mind.plans.base.value_or(here.self().room) : here.self().room;
    const std::uint32_t reach = patrol_reach(mind, here);
    if (!is_usable(here, room) || steps_to(mind.ways, room) == out_of_reach) return false;
    if (reach < out_of_reach - 1 && !is_within(mind.ways, here, reach, from, room)) return false;
    if (is_end_game(here) || room == here.self().room) return true;
    return !is_shunned(mind, here, room) && !(has_role(mind) && has_enemy_in(mind.memory, here, room));
}

// The room that it hasn't been in for the longest time.
Room next_patrol_room(Mind& mind, const Here& here) {
    const auto& visited = mind.plans.visited;
    Room best = here.self().room;
    std::optional<std::uint64_t> oldest;
    for (std::size_t i = 0; i < visited.size(); ++i) {
        const auto room = Room(i);
        const std::uint64_t key = std::uint64_t{visited[i]} << 10 | mind.draws.plan.below(1024);
        if ((oldest && key >= *oldest) || !may_patrol(mind, here, room)) continue;
        oldest = key;
        best = room;
    }
    return best;
}

// An item that it remembers in another room; a gun rather than a medkit.
std::optional<Spot> useful_thing_in(const Mind& mind, const Here& here, Room room) {
    if (room == here.self().room) return {};
    std::optional<Spot> medkit;
    for (const auto& loot : mind.memory.loot[room]) {
        const Spot spot{room, loot.at};
        if (loot.kind == ItemKind::Grenade || !is_useful(here, loot.kind) || is_given_up(mind, here, spot)) continue;
        if (loot.kind != ItemKind::Medkit) return spot;
        medkit = spot;
    }
    return medkit;
}

std::optional<Goal> look_out(Mind& mind, const Here& here) {
    mind.plans.looked_out = !mind.plans.looked_out;
    if (!mind.plans.looked_out) return {};
    std::array<Room, 4> rooms{};
    std::uint32_t count = 0;
    for (const auto& next : qv_cube::neighbours(mind.ways.graph, here.self().room))
        if (is_usable(here, next.room)) rooms[count++] = next.room;
    if (count == 0) return {};
    const Room into = rooms[mind.draws.plan.below(count)];
    const auto spot = gate_side(mind, here, into, mind.draws.plan.coin());
    return spot ? std::optional(Goal{.kind = GoalKind::patrol, .to = spot, .look_first = true}) : std::nullopt;
}

std::optional<Goal> patrol(Mind& mind, const Here& here) {
    if (auto grass = wait_in_grass(mind, here)) {
        grass->why = "hides in grass";
        return grass;
    }
    const bool on_round = mind.plans.intent.kind == GoalKind::patrol && mind.plans.intent.to &&
                          may_patrol(mind, here, mind.plans.intent.to->room);
    if (on_round && !mind.walk.stuck) {
        Goal goal = mind.plans.intent;
        goal.settled = has_arrived(mind);
        goal.why = goal.settled ? "looks round" : "";
        if (!goal.settled) return goal;
        // A bold bot doesn't stand about for long.
        const float dwell = is_end_game(here) ? 0 : here.profile.patrol_dwell * (is_bold(here) ? 0.5f : 1.0f);
        if (!goal.leave_at) goal.leave_at = here.now() + ticks(dwell);
        if (here.now() < *goal.leave_at) return goal;
    }
    const Room room = next_patrol_room(mind, here);
    if (room == here.self().room && !roams(mind, here) && !is_cautious(mind))
        if (auto goal = look_out(mind, here)) return goal;
    if (const auto thing = useful_thing_in(mind, here, room)) return Goal{.kind = GoalKind::patrol, .to = thing};
    const bool bold = (is_end_game(here) || (!defends(mind) && !roams(mind, here))) && !is_cautious(mind);
    return Goal{.kind = GoalKind::patrol,
                .to = bold ? patrol_spot(mind, here, room) : sheltered_spot(mind, here, room)};
}

std::optional<Goal> follow_the_leader(Mind& mind, const Here& here) {
    return is_follower(here) ? follow_mate(mind, here) : std::nullopt;
}

struct Rule {
    std::string_view name;  // for traces
    std::optional<Goal> (*goal)(Mind&, const Here&);
};
constexpr Rule rules[] = {
    {"raise mate", raise_mate},
    {"forge before healing", forge_before_healing},
    {"heal", heal},
    {"hunt remembered", hunt_remembered},
    {"pick up on the way", pick_up_on_the_way},
    {"arm", arm},
    {"follow the leader", follow_the_leader},
    {"hunt sounds", hunt_sounds},
    {"gather", gather},
    {"patrol", patrol},
};

// ---- A look into the next room before the bot goes in ----

Goal look_before(Mind& mind, const Here& here, Goal goal) {
    auto& look = mind.plans.look;
    const bool careful = goal.look_first || is_cautious(mind);
    if (!careful || goal.urgent || !goal.to || goal.to->room == here.self().room) return goal;
    const Room next = first_room_to(mind.ways, goal.to->room);
    if (look.into != next || here.now() >= look.good_until) {
        look = {.into = next, .good_until = here.now() + 15 * 60};
        look.from = gate_side(mind, here, next, mind.draws.plan.coin());
    }
    if (look.done || !look.from || look.from->room != here.self().room) return goal;
    const bool there = mind.walk.arrived && mind.walk.to == look.from;
    if (there && !look.until)
        look.until = here.now() + ticks(mind.draws.plan.range(here.profile.peek_min, here.profile.peek_max));
    if (look.until && here.now() >= *look.until) {
        look.done = true;
        return goal;
    }
    return {.kind = goal.kind, .to = look.from, .settled = there, .look_first = true, .why = "looks before going in"};
}

// Instead of entering a room that it fled from, it takes shelter in its own and stays there.
Goal stay_out(Mind& mind, const Here& here) {
    const auto& intent = mind.plans.intent;
    const bool stays = intent.kind == GoalKind::patrol && intent.to && intent.to->room == here.self().room;
    if (!stays) return {.kind = GoalKind::patrol, .to = sheltered_spot(mind, here, here.self().room)};
    Goal goal = intent;
    goal.settled = has_arrived(mind);
    return goal;
}

void update_plans(Mind& mind, const Here& here) {
    auto& plans = mind.plans;
    find_ways(mind.ways, here);
    plans.visited.resize(mind.ways.rooms.size());
    plans.visited[here.self().room] = here.now();
    if (!plans.fight_began && here.seen.phase != MatchPhase::scramble) plans.fight_began = here.now();
    choose_base(mind, here);
    give_up_unreachable_item(mind, here);
}

}  // namespace

Goal decide(Mind& mind, const Here& here) {
    update_plans(mind, here);
    if (auto goal = escape(mind, here)) return mind.plans.intent = *goal;
    for (const Rule& rule : rules) {
        auto goal = rule.goal(mind, here);
        if (!goal) continue;
        if (goal->why.empty()) goal->why = rule.name;
        const bool crowded = goal->kind != GoalKind::raise && goal->to && goal->to->room != here.self().room &&
                             is_shunned(mind, here, goal->to->room);
        if (crowded) {
            goal = stay_out(mind, here);
            goal->why = "stays out of a crowded room";
        }
        if (goal->to) goal->to = nearest_safe_spot(here, *goal->to);
        mind.plans.intent = *goal;
        return adapt_to_twist(mind, here, look_before(mind, here, keep_together(mind, here, *goal)));
    }
    return {};
}

}  // namespace qv_ai::bot
