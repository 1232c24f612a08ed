#include "qv_sim/nav/gate.hpp"

#include <algorithm>

namespace qv_sim::nav {

std::optional<Passage> passage_between(const arena::Site& site, const qv_cube::RoomGraph& graph, qv_cube::Room from,
                                       qv_cube::Room to) {
    const auto out = qv_cube::neighbours(graph, from), in = qv_cube::neighbours(graph, to);
    const auto way_out = std::ranges::find(out, to, &qv_cube::Neighbour::room);
    const auto way_in = std::ranges::find(in, from, &qv_cube::Neighbour::room);
    if (way_out == out.end() || way_in == in.end()) return std::nullopt;
    return Passage{arena::side_towards(site, from, *way_out), arena::side_towards(site, to, *way_in)};
}

qv_base::Vec2 point_past_border(const arena::Site& site, qv_cube::Room to, map::RoomSide in, qv_base::Vec3 crossing,
                                float beyond) {
    qv_base::Vec3 place = arena::room_coords(site, to, crossing);
    place[map::across(in)] += map::is_far(in) ? -beyond : beyond;
    return {place.x, place.y};
}

}  // namespace qv_sim::nav
