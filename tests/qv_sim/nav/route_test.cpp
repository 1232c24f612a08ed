#include "qv_sim/nav/route.hpp"

#include <algorithm>
#include <gtest/gtest.h>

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
        for (std::size_t room = 0; room < 54; ++room) all.add(room);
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

TEST_F(Routes, are_the_shortest_also_in_the_dark) {
    const Room from = qv_cube::room_at(cube, 0), to = qv_cube::room_at(cube, 2);  // the ends of a row
    EXPECT_EQ(route(from, from), std::vector{from});
    const std::vector<Room> straight = route(from, to);
    ASSERT_EQ(straight.size(), 3u);
    EXPECT_EQ(straight.front(), to);
    EXPECT_EQ(straight.back(), from);

    for (std::size_t room = 0; room < 54; ++room) lit.remove(room);
    EXPECT_EQ(route(from, to), straight);
}

TEST_F(Routes, never_cross_a_turning_layer) {
    const Room low = qv_cube::room_on_face(cube, *qv_cube::block_at(cube, {0, 1, 2}), qv_cube::Face::z_pos);
    const Room high = qv_cube::room_on_face(cube, *qv_cube::block_at(cube, {2, 1, 2}), qv_cube::Face::z_pos);
    const Room middle = qv_cube::room_on_face(cube, *qv_cube::block_at(cube, {1, 1, 2}), qv_cube::Face::z_pos);
    const map::Veils middle_layer = map::veils_beside(3, 0, 1), outer_layer = map::veils_beside(3, 0, 0);
    EXPECT_TRUE(route(low, high, middle_layer).empty());
    EXPECT_TRUE(route(low, middle, outer_layer).empty());
    EXPECT_EQ(route(middle, high, outer_layer).size(), 2u);
}

}  // namespace qv_sim::nav
