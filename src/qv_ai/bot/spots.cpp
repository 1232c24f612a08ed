#include "qv_ai/bot/spots.hpp"

#include <algorithm>
#include <cmath>

#include "qv_ai/bot/ground.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/nav/gate.hpp"
#include "qv_sim/nav/grid.hpp"

namespace qv_ai::bot {

namespace {

constexpr float off_wall = 2;
constexpr float beside_gate = 1.5f;

bool is_sheltered(const qv_sim::nav::Grid& grid, Vec2 at) {
    constexpr float reach = 1.2f;
    constexpr Vec2 ways[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    return std::ranges::any_of(ways, [&](Vec2 way) {
        const Vec2 beside = at + way * reach;
        const bool at_wall = beside.x < off_wall || beside.y < off_wall || beside.x > grid.flat - off_wall ||
                             beside.y > grid.flat - off_wall;
        return !at_wall && !qv_sim::nav::free_at(grid, beside);
    });
}

template <class Fits>
Spot random_spot(Mind& mind, const Here& here, Room room, int tries, Fits fits) {
    const auto& grid = *here.site.arena.grids[room];
    Spot spot{room, {}};
    for (int i = 0; i < tries; ++i) {
        const float u = mind.draws.plan.range(off_wall, grid.flat - off_wall);
        const float v = mind.draws.plan.range(off_wall, grid.flat - off_wall);
        spot = nearest_free_spot(here, {room, {u, v}});
        if (!is_harmful(here, spot) && !is_on_cross(here, spot.at, 0) && fits(grid, spot.at)) break;
    }
    return spot;
}

}  // namespace

Spot patrol_spot(Mind& mind, const Here& here, Room room) {
    return random_spot(mind, here, room, 8, [](const auto&, Vec2) { return true; });
}

Spot sheltered_spot(Mind& mind, const Here& here, Room room) {
    return random_spot(mind, here, room, 24, [](const auto& grid, Vec2 at) { return is_sheltered(grid, at); });
}

std::optional<Spot> gate_side(const Mind& mind, const Here& here, Room to, bool mirrored) {
    const Room own = here.self().room;
    const auto passage = qv_sim::nav::passage_between(here.site, mind.ways.graph, own, to);
    if (!passage) return {};
    const auto gate = qv_sim::arena::gate_ends(here.site, own, passage->out);
    const Vec2 post = floor_coords(here, own, mirrored ? gate.to : gate.from);
    const Vec2 middle = floor_coords(here, own, (gate.from + gate.to) / 2);
    const float half = std::max(length(post - middle), 0.1f);
    Vec2 at = post + (post - middle) * (beside_gate / half);
    const std::size_t across = qv_sim::map::across(passage->out);
    const float inwards = qv_sim::map::is_far(passage->out) ? -beside_gate : beside_gate;
    (across == 0 ? at.x : at.y) += inwards;
    return nearest_free_spot(here, {own, at});
}

bool is_shunned(const Mind& mind, const Here& here, Room room) {
    return (mind.plans.crowded == room && here.now() < mind.plans.crowded_until) || mind.plans.left_by_wall == room;
}

bool is_useful(const Here& here, ItemKind kind) {
    if (kind == ItemKind::Grenade) return here.self().grenades < here.config.weapons.grenade.max_carried;
    if (kind == ItemKind::Medkit) return here.self().health < here.self().full_health;
    const auto weapon = static_cast<Weapon>(kind);
    const auto most = here.config.weapons.max_rounds(weapon);
    return most && rounds_of(here, weapon) < *most;
}

bool is_given_up(const Mind& mind, const Here& here, const Spot& spot) {
    return here.now() < mind.plans.given_up_until && mind.plans.given_up.room == spot.room &&
           length(mind.plans.given_up.at - spot.at) < 1.5f;
}

std::optional<Spot> nearest_loot(const Mind& mind, const Here& here, const Wanted& wanted) {
    std::optional<Spot> best;
    float least = wanted.metres;
    for (std::size_t i = 0; i < mind.memory.loot.size(); ++i) {
        const auto room = Room(i);
        const auto& loot = mind.memory.loot[i];
        if (loot.empty() || !is_usable(here, room) || steps_to(mind.ways, room) > wanted.steps) continue;
        if (room == here.self().room ? wanted.elsewhere : has_enemy_in(mind.memory, here, room)) continue;
        for (const auto& thing : loot) {
            const bool asked = thing.kind == ItemKind::Medkit    ? wanted.medkits
                               : thing.kind == ItemKind::Grenade ? wanted.grenades
                                                                 : wanted.guns;
            const Spot spot{room, thing.at};
            if (!asked || !is_useful(here, thing.kind) || is_given_up(mind, here, spot)) continue;
            const float metres = metres_to(mind.ways, here, spot);
            if (metres >= least) continue;
            least = metres;
            best = spot;
        }
    }
    return best;
}

}  // namespace qv_ai::bot
