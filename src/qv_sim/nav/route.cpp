#include "qv_sim/nav/route.hpp"

#include <array>
#include <cstdint>
#include <limits>

#include "qv_base/invariant.hpp"
#include "qv_sim/arena/passage.hpp"
#include "qv_sim/geom/line.hpp"

namespace qv_sim::nav {

namespace {

using arena::is_veiled;
using qv_base::Vec3;
using qv_cube::Room;

constexpr std::uint16_t unreached = std::numeric_limits<std::uint16_t>::max();
constexpr std::uint16_t lit_cost = 1, dark_cost = 3;

struct Costs {
    std::array<std::uint16_t, qv_cube::max_rooms> so_far;  // from the start, by room

    static std::uint16_t leaving(const qv_cube::RoomSet& lit, Room room) {
        return lit.has(room) ? lit_cost : dark_cost;
    }
};

// Dijkstra's algorithm with a bucket queue: the costs of waiting rooms differ by at most `dark_cost`.
Costs costs_from(const arena::Site& site, const qv_cube::RoomGraph& graph, const qv_cube::RoomSet& lit, Room start,
                 Room goal) {
    struct Waiting {
        std::array<Room, 4 * qv_cube::max_rooms> rooms;
        std::size_t count = 0;
    };
    std::array<Waiting, dark_cost + 1> waiting;
    Costs costs;
    costs.so_far.fill(unreached);
    const auto reach = [&](Room room, std::uint16_t cost) {
        if (cost >= costs.so_far[room]) return;
        costs.so_far[room] = cost;
        Waiting& list = waiting[cost % waiting.size()];
        list.rooms[list.count++] = room;
    };
    reach(start, 0);
    std::size_t empty_lists = 0;
    for (std::uint16_t cost = 0; empty_lists < waiting.size(); ++cost) {
        Waiting& list = waiting[cost % waiting.size()];
        empty_lists = list.count == 0 ? empty_lists + 1 : 0;
        if (cost > costs.so_far[goal]) break;
        for (std::size_t i = 0; i < list.count; ++i) {
            const Room room = list.rooms[i];
            if (costs.so_far[room] != cost) continue;  // since reached at a lower cost
            const auto next_cost = static_cast<std::uint16_t>(cost + Costs::leaving(lit, room));
            for (const qv_cube::Neighbour& next : qv_cube::neighbours(graph, room))
                if (!is_veiled(site, room, next)) reach(next.room, next_cost);
        }
        list.count = 0;
    }
    return costs;
}

Vec3 nearest_crossing(const arena::Site& site, Room room, const qv_cube::Neighbour& next, bool phases_walls,
                      Vec3 point) {
    const map::RoomSide side = arena::side_towards(site, room, next);
    const arena::Ends ends = phases_walls && arena::is_soft_border(site.arena, room, next)
                                 ? arena::side_ends(site, room, side)
                                 : arena::gate_ends(site, room, side);
    return geom::nearest_on_line(ends.from, ends.to, point);
}

}  // namespace

void find_route(const arena::Site& site, const qv_cube::RoomGraph& graph, const qv_cube::RoomSet& lit,
                const Journey& journey, std::vector<Room>& rooms) {
    rooms.clear();
    const Costs costs = costs_from(site, graph, lit, journey.from, journey.to);
    if (costs.so_far[journey.to] == unreached) return;

    Vec3 point = journey.goal;
    Room room = journey.to;
    rooms.push_back(room);
    while (room != journey.from) {
        float nearest = std::numeric_limits<float>::infinity();
        Room best = qv_cube::no_room;
        Vec3 crossing;
        for (const qv_cube::Neighbour& next : qv_cube::neighbours(graph, room)) {
            if (is_veiled(site, room, next) || costs.so_far[next.room] == unreached ||
                costs.so_far[next.room] + Costs::leaving(lit, next.room) != costs.so_far[room])
                continue;
            const Vec3 at = nearest_crossing(site, room, next, journey.phases_walls, point);
            if (const float distance = dot(at - point, at - point); distance < nearest) {
                nearest = distance;
                best = next.room;
                crossing = at;
            }
        }
        qv_base::invariant(best != qv_cube::no_room, "a room on a cheapest route has a cheapest next room");
        room = best;
        point = crossing;
        rooms.push_back(room);
    }
}

}  // namespace qv_sim::nav
