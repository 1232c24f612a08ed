#include "qv_sim/arena/passage.hpp"

#include <gtest/gtest.h>

#include "qv_sim/arena/test_arena.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_sim::arena {

using map::RoomSide;

TEST(Passage, LeadsThroughSolidWallOnEverySide) {
    const auto arena = bare_arena(3);
    qv_cube::Cube cube{.size = 3};
    qv_cube::turn(cube, {0, 0, 2});
    const Site site{*arena, cube};
    for (qv_cube::Room room = 0; room < 54; ++room)
        for (const auto& neighbour : qv_cube::neighbours(cube, room)) {
            const RoomSide side = side_towards(site, room, neighbour);
            EXPECT_FALSE(crossing_at(site, room, side, 10));  // the gate
            const auto crossing = crossing_at(site, room, side, 3);
            ASSERT_TRUE(crossing);
            EXPECT_EQ(room_under(site, crossing->near), room);
            EXPECT_EQ(room_under(site, crossing->far), neighbour.room);
            EXPECT_GT(dot(crossing->near - crossing->far, crossing->into_room), 1.3f);

            const auto contact = find_wall_contact(site, room, crossing->near);
            ASSERT_TRUE(contact);
            EXPECT_EQ(contact->side, side);
            EXPECT_NEAR(contact->along, 3, 1e-3f);
            EXPECT_FALSE(find_wall_contact(site, room, crossing->near + crossing->into_room * 0.1f));
        }
}

TEST(Passage, DoesNotLeadThroughGatePosts) {
    const auto arena = bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const Site site{*arena, cube};
    EXPECT_FALSE(find_wall_contact(site, 5, floor_point(site, 5, {0.1f, 12.1f})));
    EXPECT_TRUE(find_wall_contact(site, 5, floor_point(site, 5, {0.66f, 12.6f})));
}

TEST(Passage, IsFoundBesideAnObstacle) {
    std::vector<Layout> layouts(24);
    layouts[5].pieces.push_back(
        {config::PropKind::Crate, {geom::Form::Box, 2, {0.5f, 3, 1}, {1, 0.7f, 1}, {}}, {}, {}});
    const auto arena = bare_arena(2, layouts);
    const qv_cube::Cube cube{.size = 2};
    const Site site{*arena, cube};
    EXPECT_FALSE(crossing_at(site, 5, RoomSide::u_start, 3));
    const auto crossing = crossing_near(site, 5, RoomSide::u_start, 3);
    ASSERT_TRUE(crossing);
    EXPECT_NEAR(room_coords(site, 5, crossing->near).y, 1.75f, 1e-3f);
    EXPECT_NEAR(room_coords(site, 5, crossing_near(site, 5, RoomSide::u_end, 11)->near).y, 12.5f, 1e-3f);
}

TEST(Passage, IsShutBesideATurningLayer) {
    const auto arena = bare_arena(3);
    const qv_cube::Cube cube{.size = 3};
    const auto shut = [&](int layer) {
        int count = 0;
        for (qv_cube::Room room = 0; room < 54; ++room)
            for (const auto& next : qv_cube::neighbours(cube, room))
                count += is_veiled({*arena, cube, map::veils_beside(3, 1, layer)}, room, next);
        return count;
    };
    EXPECT_EQ(shut(0), 24);
    EXPECT_EQ(shut(1), 48);
}

}  // namespace qv_sim::arena
