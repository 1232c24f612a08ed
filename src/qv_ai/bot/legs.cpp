#include <algorithm>
#include <cmath>

#include "qv_ai/bot/hands.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_ai/bot/pair.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/grid.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::config::Biome;
using qv_sim::sim::Command;

constexpr Tick dodge_time = 24;

// ---- Off the line of a bullet ----

bool can_step(const Here& here, Vec3 way) {
    const Room room = here.self().room;
    const Vec2 to = floor_coords(here, room, here.self().position + way * 1.5f);
    return qv_sim::nav::line_free(*here.site.arena.grids[room], own_spot(here).at, to);
}

std::optional<Vec3> dodge(Mind& mind, const Here& here) {
    auto& dodge = mind.hands.dodge;
    const Tick reaction = ticks(here.profile.dodge_reaction + 0.08f);
    for (const auto& bullet : here.seen.bullets) {
        const auto in = time_to_impact(here, bullet);
        if (!in || *in <= reaction || here.now() < dodge.drawn_until) continue;
        dodge.drawn_until = here.now() + *in;
        const bool steps = mind.draws.hands.unit() < here.profile.dodge;
        dodge.side = mind.draws.hands.coin() ? 1.0f : -1.0f;
        if (steps) dodge.begins = here.now() + reaction, dodge.ends = dodge.begins + dodge_time;
    }
    if (here.now() < dodge.begins || here.now() >= dodge.ends) return {};
    const Vec3 way = along_floor(cross(here.self().up, here.self().facing) * dodge.side, here.self().up);
    return can_step(here, way) ? std::optional(way) : std::nullopt;
}

// ---- The pace ----

// In a garden that isn't its home, vines grab a fighter that runs.
bool has_to_walk(const Here& here) {
    return here.config.biomes.biome_features && biome_of(here, here.self().room) == Biome::Garden &&
           !is_home(here, here.self().room);
}

bool runs(const Mind& mind, const Here& here) {
    if (here.self().winded || (is_frail(here) && has_to_walk(here))) return false;
    if (mind.goal.kind == GoalKind::escape || mind.tactic.mode == Mode::retreat) return true;
    if (has_to_walk(here)) return false;
    if (mind.tactic.run) return true;
    const bool rested = stamina_share(here) > here.profile.run_reserve;
    if (mind.tactic.mode == Mode::none && mind.goal.urgent) return true;
    return rested && !is_cautious(mind) && !mind.tactic.hold_fire;
}

void walk(const Here& here, Vec3 way, bool run, Command& command) {
    const auto [forward, right] = qv_sim::geom::frame_basis(here.self().up, command.look);
    const float pace = run ? 1 : here.config.fighter.walk_speed_factor;
    command.wish = {dot(way, right) * pace, dot(way, forward) * pace};
}

}  // namespace

std::optional<Tick> time_to_impact(const Here& here, const qv_sim::sim::SeenBullet& bullet) {
    const Vec3 way = here.self().eye - bullet.position;
    const float speed = length(bullet.velocity);
    if (!(speed > 0)) return {};
    const float ahead = dot(way, bullet.velocity) / speed;
    const float aside = std::sqrt(std::max(dot(way, way) - ahead * ahead, 0.0f));
    if (ahead <= 0 || aside > 1.5f) return {};
    return ticks(ahead / speed);
}

void move_legs(Mind& mind, const Here& here, std::optional<Vec3> way, Command& command) {
    const bool flees = mind.tactic.mode == Mode::retreat || mind.goal.kind == GoalKind::escape;
    const bool fights = mind.tactic.seen && !flees;
    if (fights && !(mind.combat.steps.way == Vec3{})) way = mind.combat.steps.way;
    const auto aside = is_raising(here) ? std::nullopt : dodge(mind, here);
    if (aside) way = aside;
    if (mind.hands.trigger.wants_to_stand && fights && !aside) way.reset();
    command.crouch = mind.tactic.crouch && !way;
    note_progress(mind.walk, here, way.has_value());
    if (!way) return;
    walk(here, *way, aside || runs(mind, here), command);
    command.jump = mind.walk.jump;
}

void act(Mind& mind, const Here& here, std::optional<Vec3> way, Command& command) {
    aim(mind, here, way, command);
    if (!here.self().fallen && !handle_grenade(mind, here, command)) {
        pull_trigger(mind, here, command);
        handle_gear(mind, here, command);
    }
    move_legs(mind, here, way, command);
}

}  // namespace qv_ai::bot
