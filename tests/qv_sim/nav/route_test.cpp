#include "qv_sim/nav/route.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_cube/scramble.hpp"
#include "qv_sim/arena/test_arena.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::nav {

namespace {

using qv_cube::Room;

struct Routes : testing::Test {
    std::shared_ptr<const arena::Arena> arena = [] {
        const std::vector<config::Biome> biomes(54, config::Biome::Reactor);
        return worldgen::make_arena(3, *config::shared(), worldgen::generate_rooms(3, *config::shared(), biomes, 1));
    }();
    qv_cube::Cube cube{.size = 3};
    qv_cube::RoomGraph graph = qv_cube::room_graph(cube);
    qv_cube::RoomSet lit = [] {
        qv_cube::RoomSet all;
        for (Room room = 0; room < 54; ++room) all.add(room);
        return all;
    }();

    std::vector<Room> route(Room from, Room to, map::Veils veils = {}) {
        const arena::Site site{*arena, cube, veils};
        std::vector<Room> rooms;
        find_route(site, graph, lit, {from, to, arena::floor_point(site, to, {10, 10})}, rooms);
        return rooms;
    }
};

}  // namespace

TEST_F(Routes, AreTheShortestEvenInTheDark) {
    const Room from = qv_cube::room_at(cube, 0), to = qv_cube::room_at(cube, 2);  // the ends of a row
    EXPECT_EQ(route(from, from), std::vector{from});
    const std::vector<Room> straight = route(from, to);
    ASSERT_EQ(straight.size(), 3u);
    EXPECT_EQ(straight.front(), to);
    EXPECT_EQ(straight.back(), from);

    for (Room room = 0; room < 54; ++room) lit.remove(room);
    EXPECT_EQ(route(from, to), straight);
}

TEST_F(Routes, NeverCrossATurningLayer) {
    const Room low = qv_cube::room_on_face(cube, *qv_cube::block_at(cube, {0, 1, 2}), qv_cube::Face::z_pos);
    const Room high = qv_cube::room_on_face(cube, *qv_cube::block_at(cube, {2, 1, 2}), qv_cube::Face::z_pos);
    const Room middle = qv_cube::room_on_face(cube, *qv_cube::block_at(cube, {1, 1, 2}), qv_cube::Face::z_pos);
    const map::Veils middle_layer = map::veils_beside(3, 0, 1), outer_layer = map::veils_beside(3, 0, 0);
    EXPECT_TRUE(route(low, high, middle_layer).empty());
    EXPECT_TRUE(route(low, middle, outer_layer).empty());
    EXPECT_EQ(route(middle, high, outer_layer).size(), 2u);
}

// A slow search that spreads costs until nothing changes, with which the quick one must agree.
TEST(Route, IsTheCheapestThroughLightAndDark) {
    constexpr int size = 4, layer = 1;
    const auto arena = arena::bare_arena(size);
    const map::Veils veils = map::veils_beside(size, 0, layer);
    for (std::uint64_t seed = 0; seed < 40; ++seed) {
        qv_cube::Cube cube{.size = size};
        for (const auto move : qv_cube::random_moves(size, seed, 8)) qv_cube::turn(cube, move);
        auto stream = rng::Stream::from_seed(seed, 0);
        qv_cube::RoomSet lit;
        for (Room room = 0; room < 96; ++room)
            if (stream.coin()) lit.add(room);
        const auto from = Room(stream.below(96)), to = Room(stream.below(96));

        const auto leaving = [&](Room room) { return lit.has(room) ? 1 : 3; };
        const auto turns = [&](Room room) { return qv_cube::cell_of(cube, qv_cube::block_of(size, room)).x == layer; };
        constexpr int never = 1000;
        std::vector<int> costs(96, never);
        costs[from] = 0;
        for (int round = 0; round < 96; ++round)
            for (Room room = 0; room < 96; ++room)
                for (const auto& next : qv_cube::neighbours(cube, room))
                    if (turns(room) == turns(next.room))
                        costs[next.room] = std::min(costs[next.room], costs[room] + leaving(room));

        std::vector<Room> rooms;
        const arena::Site site{*arena, cube, veils};
        find_route(site, qv_cube::room_graph(cube), lit, {from, to, arena::floor_point(site, to, {3, 12})}, rooms);
        int cost = rooms.empty() ? never : 0;
        for (std::size_t i = 1; i < rooms.size(); ++i) cost += leaving(rooms[i]);
        EXPECT_EQ(cost, std::min(costs[to], never)) << seed;
    }
}

}  // namespace qv_sim::nav
