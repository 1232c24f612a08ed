#include "qv_ai/bot/twist.hpp"

#include <algorithm>

#include "qv_sim/arena/passage.hpp"
#include "qv_sim/config/fighter.hpp"

namespace qv_ai::bot {

namespace {

constexpr Tick looks_ahead = 600;
constexpr float clear_of_cut = 6.5f;

const qv_sim::sim::Twist* announced(const Here& here) {
    const auto* twist = std::get_if<qv_sim::sim::Twist>(&here.seen.forecast.next);
    const bool soon = twist && here.now() + looks_ahead >= twist->seal && here.now() < twist->commit;
    return soon ? twist : nullptr;
}

// The first gate of the way that the cut will shut.
struct Cut {
    Room from{}, to{};
};
std::optional<Cut> cut_on_way(const Mind& mind, const Here& here, const qv_sim::sim::Twist& twist, Room to) {
    const auto veils = qv_sim::map::veils_beside(here.seen.cube.size, twist.move.axis, twist.move.layer);
    const qv_sim::arena::Site then{here.site.arena, here.seen.cube, veils};
    std::optional<Cut> first;
    for (Room room = to; room != mind.ways.from; room = mind.ways.rooms[room].before) {
        const Room before = mind.ways.rooms[room].before;
        const auto borders = qv_cube::neighbours(mind.ways.graph, before);
        const auto border = std::ranges::find(borders, room, &qv_cube::Neighbour::room);
        if (border != borders.end() && qv_sim::arena::is_veiled(then, before, *border)) first = Cut{before, room};
    }
    return first;
}

// In its own room, a few steps away from the gate that is about to become a wall.
Goal stay_clear(const Mind& mind, const Here& here, const Cut& cut) {
    Goal stay{.kind = GoalKind::twist, .to = own_spot(here), .settled = true};
    const auto gate = gate_between(mind.ways, here, cut.from, cut.to);
    if (cut.from != here.self().room || !gate) return stay;
    const Vec2 at = floor_coords(here, here.self().room, *gate), way = stay.to->at - at;
    const float size = length(way);
    if (size >= clear_of_cut - 1.5f || size < 0.01f) return stay;
    stay.to = nearest_free_spot(here, {here.self().room, at + way * (clear_of_cut / size)});
    stay.settled = false;
    return stay;
}

}  // namespace

Goal adapt_to_twist(const Mind& mind, const Here& here, Goal goal) {
    const auto* twist = announced(here);
    if (!twist || !goal.to || goal.to->room == here.self().room || goal.kind == GoalKind::escape) return goal;
    if (!std::isfinite(mind.ways.rooms[goal.to->room].metres)) return {.kind = GoalKind::twist, .settled = true};
    const auto cut = cut_on_way(mind, here, *twist, goal.to->room);
    if (!cut) return goal;
    const float speed =
        here.config.fighter.run_speed * (here.self().winded ? here.config.fighter.walk_speed_factor : 1);
    const float needs = mind.ways.rooms[cut->to].metres / speed * 1.3f + 1.5f;
    if (here.now() < twist->seal && in_seconds(twist->seal - here.now()) > needs) {
        goal.kind = GoalKind::twist;
        goal.urgent = true;
        goal.settled = false;
        return goal;
    }
    return stay_clear(mind, here, *cut);
}

}  // namespace qv_ai::bot
