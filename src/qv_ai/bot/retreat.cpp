#include <algorithm>
#include <limits>

#include "qv_ai/bot/cover.hpp"
#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/ground.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_ai/bot/spots.hpp"
#include "qv_sim/arena/passage.hpp"

// When a bot retreats, and where it goes.
namespace qv_ai::bot {

namespace {

using qv_sim::config::RaceTrait;

constexpr float cover_reach = 6;
constexpr Tick crowd_memory = 20 * 60;
constexpr Tick brave_time = 5 * 60;  // ticks without a new retreat after it hid for long

// ---- Ways out of the room ----

struct Exit {
    Room room{};
    Spot spot;
    bool through_wall = false;
    float score = -std::numeric_limits<float>::infinity();
};

std::vector<Vec3> threat_directions(const Mind& mind, const Here& here, Vec3 threat) {
    std::vector<Vec3> directions{direction_to(here, threat)};
    for (const auto& track : mind.memory.tracks)
        if (is_known(mind.memory, track, here.now()) && !track.fallen && directions.size() < 5)
            directions.push_back(direction_to(here, track.last().position));
    if (const Cue* hit = hit_within(mind.memory, here.now(), mind.memory.span)) directions.push_back(hit->direction);
    return directions;
}

// A layer that turns soon would shut the way, or carry the bot off.
bool turns_soon(const Here& here, const qv_cube::Neighbour& border) {
    const auto* next = std::get_if<qv_sim::sim::Twist>(&here.seen.forecast.next);
    if (!next || next->seal > here.now() + 180) return false;
    const auto veils = qv_sim::map::veils_beside(here.seen.cube.size, next->move.axis, next->move.layer);
    return qv_sim::arena::is_veiled({here.site.arena, here.seen.cube, veils}, here.self().room, border);
}

float home_bonus(const Here& here, Room room) {
    if (!is_home(here, room)) return 0;
    return has_trait(here, RaceTrait::CrystalSkin) ? 8 + here.profile.skin_home_bonus : 8;
}

Exit best_exit(const Mind& mind, const Here& here, Vec3 threat) {
    const auto threats = threat_directions(mind, here, threat);
    const bool shot_at = mind.tactic.seen || hit_within(mind.memory, here.now(), just_now);
    const bool may_phase = has_trait(here, RaceTrait::WallPhase) &&
                           hp(here.self().health) < here.profile.phase_retreat_health &&
                           here.self().phase_ready_at <= here.now();
    Exit best;
    const auto consider = [&](const qv_cube::Neighbour& border, Vec3 way_out, bool through_wall) {
        const float off = distance(here.self().position, way_out);
        if (shot_at && off > 6) return;
        float danger = 0;
        for (const Vec3 way : threats) danger = std::max(danger, dot(way, direction_to(here, way_out)));
        const float score = home_bonus(here, border.room) + (through_wall ? 6.0f : 0.0f) - 25 * danger - off;
        if (score > best.score)
            best = {border.room, {border.room, floor_coords(here, border.room, way_out)}, through_wall, score};
    };
    for (const auto& border : qv_cube::neighbours(mind.ways.graph, here.self().room)) {
        if (!is_usable(here, border.room) || is_shunned(mind, here, border.room)) continue;
        if (qv_sim::arena::is_veiled(here.site, here.self().room, border)) continue;
        if (turns_soon(here, border)) continue;
        if (const auto gate = gate_between(mind.ways, here, here.self().room, border.room))
            consider(border, *gate, false);
        if (!may_phase || !is_soft_border(here.site.arena, here.self().room, border)) continue;
        const auto side = qv_sim::arena::side_towards(here.site, here.self().room, border);
        const Vec2 at = own_spot(here).at;
        const auto wall = qv_sim::arena::crossing_near(here.site, here.self().room, side,
                                                       qv_sim::map::across(side) == 0 ? at.y : at.x);
        if (wall && enemy_distance(mind.memory, here, wall->far) > here.profile.phase_threat)
            consider(border, wall->near, true);
    }
    return best;
}

std::optional<Spot> leave_room(Mind& mind, const Here& here, Vec3 threat) {
    Exit exit = best_exit(mind, here, threat);
    if (!(exit.score > -std::numeric_limits<float>::infinity())) return {};
    if (exit.through_wall) mind.plans.left_by_wall = here.self().room;
    const float side = here.site.arena.config.room_flat_size;
    exit.spot.at = {std::clamp(exit.spot.at.x, 4.0f, side - 4), std::clamp(exit.spot.at.y, 4.0f, side - 4)};
    return nearest_free_spot(here, exit.spot);
}

std::optional<Spot> medkit_on_the_way(const Here& here, Vec3 threat) {
    std::optional<Vec3> found;
    float nearest = here.profile.loot_detour;
    for (const auto& item : here.seen.items) {
        const float off = distance(item.point, here.self().position);
        if (item.kind != qv_sim::config::ItemKind::Medkit || off >= nearest) continue;
        if (dot(direction_to(here, item.point), direction_to(here, threat)) >= 0.3f) continue;
        nearest = off;
        found = item.point;
    }
    return found ? std::optional(Spot{here.self().room, floor_coords(here, here.self().room, *found)}) : std::nullopt;
}

// ---- When ----

bool is_crowd(const Mind& mind, const Here& here) {
    if (is_bold(here)) return false;
    const float ratio = blended(mind, here.profile.crowd_ratio, here.profile.end_crowd_ratio);
    return mind.combat.crowd >= here.profile.crowd_count && mind.combat.crowd_health > hp(here.self().health) * ratio;
}

std::optional<Vec3> threat_of(const Mind& mind, const Here& here, const Track* target) {
    if (target) return target->last().position;
    const Cue* hit = hit_within(mind.memory, here.now(), 60);
    return hit ? std::optional(hit->from + hit->direction * 15) : std::nullopt;
}

}  // namespace

std::optional<Spot> choose_retreat(Mind& mind, const Here& here, Vec3 threat, bool low, bool behind_cover) {
    if (low)
        if (auto medkit = medkit_on_the_way(here, threat)) return medkit;
    if (auto hideout = find_hideout(mind, here, threat)) return hideout;
    if (!low || behind_cover)
        if (auto cover = find_cover(mind, here, threat, cover_reach)) return cover;
    return low ? leave_room(mind, here, threat) : std::nullopt;
}

std::optional<Tactic> retreat(Mind& mind, const Here& here, const Track* target) {
    auto& plan = mind.combat.retreat;
    const auto& profile = here.profile;
    const bool low = hp(here.self().health) < blended(mind, profile.retreat_health, profile.end_retreat_health);
    // A bot that is found in its hiding place turns to fight.
    if (plan.to && mind.walk.arrived && is_frozen(mind, here)) plan = {.enough_until = here.now() + brave_time};
    const bool is_brave = here.now() < plan.enough_until, crowd = is_crowd(mind, here);
    const auto threat = threat_of(mind, here, target);
    const bool stays = has_to_attack(here) || here.self().rooted;
    const bool wanted = !stays && !is_brave && threat && (low || crowd || mind.combat.hit_by_unknown);
    const bool lasts = plan.to && here.now() < plan.until && !here.self().rooted && is_usable(here, plan.to->room) &&
                       !is_shunned(mind, here, plan.to->room);
    if (!wanted && !lasts) {
        plan.to.reset();
        return {};
    }
    if (wanted && (!lasts || here.now() - plan.since >= 30)) {
        const auto to = choose_retreat(mind, here, *threat, low, mind.combat.meeting.cover);
        if (!lasts && !to) return {};
        if (to) plan = {to, here.now(), std::max(plan.until, here.now() + ticks(profile.retreat_time))};
        if (crowd && to && to->room != here.self().room) {
            mind.plans.crowded = here.self().room;
            mind.plans.crowded_until = here.now() + crowd_memory;
        }
    }

    // After a while in its corner without anything happening, the bot comes out, or hides elsewhere if low on health.
    const bool stalls = mind.walk.arrived && target && here.now() - mind.combat.acted_at > ticks(profile.stall_time) &&
                        distance(target->last().position, here.self().position) < 30;
    if (stalls && !low) {
        plan = {.enough_until = here.now() + brave_time};
        return {};
    }
    if (stalls)
        if (const auto to = choose_retreat(mind, here, *threat, true, false))
            plan = {to, here.now(), std::max(plan.until, here.now() + ticks(profile.stall_time))};
    const Weapon weapon = weapon_for(here, target ? distance(target->last().position, here.self().eye) : 15);
    Tactic away{.mode = Mode::retreat,
                .target = target ? std::optional(target->fighter) : std::nullopt,
                .seen = target && target->seen_now,
                .distance = target ? distance(target->last().position, here.self().eye) : 0,
                .to = plan.to,
                .weapon = weapon,
                .run = true};
    away.reload = !away.seen && loaded_of(here, weapon) == 0;
    away.crouch = may_hide_under_water(mind, here);
    return away;
}

}  // namespace qv_ai::bot
