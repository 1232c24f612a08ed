#include "qv_ai/bot/pair.hpp"

#include <algorithm>
#include <cmath>

#include "qv_ai/bot/cover.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_ai/bot/spots.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/modes.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::sim::Ally;

float off(const Here& here, const Ally& mate) { return distance(mate.position, here.self().position); }

// A cautious estimate of its speed, m/s: it can't run all the way.
float pace(const Here& here) { return here.config.fighter.run_speed * here.config.fighter.walk_speed_factor * 1.4f; }

// A place `gap` metres from the mate, on the bot's side.
Spot beside(const Here& here, const Ally& mate, float gap) {
    const Vec2 at = floor_coords(here, mate.room, mate.position),
               from = floor_coords(here, mate.room, here.self().position);
    const float size = length(from - at);
    const Vec2 way = size > 0.01f ? (from - at) * (1 / size) : Vec2{1, 0};
    return nearest_free_spot(here, {mate.room, at + way * gap});
}

bool can_be_raised(const Mind& mind, const Here& here, const Ally& mate) {
    const float metres = metres_to(mind.ways, here, spot_at(here, mate.position));
    if (!std::isfinite(metres) || !here.seen.lit.has(mate.room)) return false;
    const Tick there = here.now() + ticks(metres / pace(here));
    const Tick raised = there + here.config.modes.battle_royale.fallen.raise_time;
    if (there >= mate.fall->term_end) return false;
    const auto* blackout = std::get_if<qv_sim::sim::Blackout>(&here.seen.forecast.next);
    return !(blackout && blackout->rooms.has(mate.room) && raised > blackout->at);
}

// Under fire and hurt, a raiser takes cover and comes back when it is calm.
bool has_to_hide(const Mind& mind, const Here& here, const Ally& mate) {
    const auto& duo = here.profile.duo;
    const bool time_left = mate.fall->term_end > here.now() + ticks(duo.raise_return);
    return hp(here.self().health) < duo.raise_retreat_health && time_left &&
           hit_within(mind.memory, here.now(), ticks(duo.raise_calm));
}

Tick raise_left(const Here& here, const Ally& mate) {
    return qv_base::ticks_between(mate.fall->raised_for, here.config.modes.battle_royale.fallen.raise_time);
}

// A mate raised on ground that hurts falls again at once. If it is crawling off, it gets the time for that.
bool ends_too_soon(const Mind& mind, const Here& here, const Ally& mate) {
    constexpr Tick soon = 45;
    return is_raising(here) && raise_left(here, mate) <= soon && mind.mate.crawls &&
           would_fall_again(here, mate.race, spot_at(here, mate.position));
}

Goal stay(const Here& here, GoalKind kind) { return {.kind = kind, .to = own_spot(here), .settled = true}; }

}  // namespace

const Ally* mate_of(const Here& here) {
    const auto mate = std::ranges::find(here.seen.allies, true, &Ally::in_play);
    return mate == here.seen.allies.end() ? nullptr : &*mate;
}

bool is_follower(const Here& here) {
    const Ally* mate = mate_of(here);
    return mate && mate->number < here.self().number;
}

bool is_raising(const Here& here) {
    const Ally* mate = mate_of(here);
    return mate && mate->fall && mate->fall->raiser == here.self().number && mate->fall->raised_for > 0;
}

bool is_raise_nearly_done(const Here& here) {
    return is_raising(here) && raise_left(here, *mate_of(here)) <= ticks(here.profile.duo.raise_finish);
}

std::optional<Goal> raise_mate(Mind& mind, const Here& here) {
    const Ally* mate = mate_of(here);
    if (!mate || !mate->fall) return {};
    const float radius = here.config.modes.battle_royale.fallen.raise_radius;
    if (ends_too_soon(mind, here, *mate))
        return Goal{.kind = GoalKind::raise, .to = beside(here, *mate, radius + 1), .urgent = true};
    if (!is_raise_nearly_done(here) && has_to_hide(mind, here, *mate)) {
        const Cue* hit = hit_within(mind.memory, here.now(), mind.memory.span);
        const auto cover = hit ? find_cover(mind, here, hit->from + hit->direction * 15, 6) : std::nullopt;
        if (cover) return Goal{.kind = GoalKind::raise, .to = cover, .urgent = true};
    }
    if (!is_raising(here) && !can_be_raised(mind, here, *mate)) return {};
    if (off(here, *mate) <= radius - 0.3f) return stay(here, GoalKind::raise);
    return Goal{.kind = GoalKind::raise, .to = beside(here, *mate, 0.6f), .urgent = off(here, *mate) > 2};
}

std::optional<Goal> follow_mate(Mind& mind, const Here& here) {
    const Ally* mate = mate_of(here);
    if (!mate || mate->fall) return {};
    const auto& duo = here.profile.duo;
    const bool on_the_way = mind.goal.kind == GoalKind::follow && !mind.goal.settled;
    const float near = on_the_way ? duo.pair_gap + 1 : duo.pair_near;
    if (mate->room == here.self().room && off(here, *mate) <= near) return stay(here, GoalKind::follow);
    return Goal{.kind = GoalKind::follow,
                .to = beside(here, *mate, duo.pair_gap),
                .urgent = steps_to(mind.ways, mate->room) > duo.pair_reach};
}

Goal keep_together(Mind& mind, const Here& here, Goal goal) {
    const Ally* mate = mate_of(here);
    const bool free = goal.kind == GoalKind::escape || goal.kind == GoalKind::heal || goal.kind == GoalKind::raise ||
                      goal.kind == GoalKind::follow || goal.kind == GoalKind::twist;
    if (!mate || mate->fall || free || !goal.to) return goal;
    const std::uint32_t reach = here.profile.duo.pair_reach;
    const Room next = is_follower(here) ? goal.to->room : first_room_to(mind.ways, goal.to->room);
    if (is_within(mind.ways, here, reach, mate->room, next)) return goal;
    const bool apart = steps_to(mind.ways, mate->room) > reach;
    if (is_follower(here) || (apart && !mind.mate.comes)) return follow_mate(mind, here).value_or(goal);
    return stay(here, GoalKind::wait);
}

bool watch_mate(Mind& mind, const Here& here) {
    const Ally* mate = mate_of(here);
    if (!mate) return false;
    auto& watched = mind.mate;
    const bool is_down = mate->fall.has_value();
    const bool news = is_down != watched.was_down;
    if (news && is_down) watched.fell_at_once = watched.raised_at > 0 && here.now() - watched.raised_at < just_now;
    if (news && !is_down) watched.raised_at = here.now();
    if (!news && is_down && mate->health < watched.health) watched.hurt_at = here.now();
    watched.health = mate->health;
    watched.was_down = is_down;
    if (here.now() - watched.tick < 30) return news;
    const float metres = distance(mate->position, here.self().position);
    const float gained = (watched.metres - metres) / in_seconds(here.now() - watched.tick);
    watched.comes = watched.tick > 0 && gained >= here.profile.duo.crawl_comes;
    watched.crawls = is_down && distance(mate->position, watched.position) > 0.1f;
    watched.position = mate->position;
    watched.tick = here.now();
    watched.metres = metres;
    return news;
}

std::optional<Spot> crawl_to(Mind& mind, const Here& here) {
    // Nobody comes into the dark to raise it.
    if (!is_usable(here, here.self().room))
        if (const auto lit = nearest_room(mind, here, [](Room) { return true; }))
            return Spot{*lit, floor_coords(here, *lit, mind.ways.rooms[*lit].entry)};
    // Raised where it hurts, it would fall again at once.
    const Spot own = own_spot(here), safe = nearest_safe_spot(here, own);
    if (!(safe == own)) return safe;
    const Ally* mate = mate_of(here);
    // Crawling away from its helper would start the raise all over again.
    if (mate && off(here, *mate) < 2 * here.config.modes.battle_royale.fallen.raise_radius) return {};
    if (mate && mind.mate.comes && mate->room == here.self().room) return spot_at(here, mate->position);
    const float nearest = enemy_distance(mind.memory, here, here.self().position);
    if (!std::isfinite(nearest)) return {};
    for (const auto& track : mind.memory.tracks)
        if (is_known(mind.memory, track, here.now()) && !track.fallen)
            return find_cover(mind, here, track.last().position, here.profile.duo.crawl_cover);
    return {};
}

}  // namespace qv_ai::bot
