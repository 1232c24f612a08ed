#include "qv_sim/map/room_frame.hpp"

#include <gtest/gtest.h>

#include "qv_cube/cube.hpp"
#include "qv_sim/config/arena.hpp"

namespace qv_sim::map {
namespace {

constexpr config::ArenaConfig narrow_gates{20, 8, 4, 5, 6, 20};  // their middles 6 m from the middle of a face

}  // namespace

TEST(RoomFrame, MeasuresFromTheCutTowardsTheOutside) {
    const Shape shape = geom::make_shape(4, 20, 8);
    const qv_cube::Cube cube{.size = 4};
    const struct {
        qv_cube::Cell cell;
        std::array<float, 2> sign, origin, gate;
        std::array<bool, 2> ridge;
    } cases[] = {
        {{0, 3, 3}, {-1, 1}, {-20, 20}, {6, 6}, {true, true}},
        {{1, 2, 3}, {1, 1}, {-20, 0}, {14, 6}, {false, false}},
    };
    for (const auto& c : cases) {
        const auto room = *qv_cube::room_at(cube, qv_cube::Face::z_pos, c.cell);
        const RoomFrame frame = room_frame(shape, narrow_gates, room);
        EXPECT_EQ(frame.sign, c.sign);
        EXPECT_EQ(frame.origin, c.origin);
        EXPECT_EQ(frame.gate_center, c.gate);
        EXPECT_EQ(frame.ridge, c.ridge);
        EXPECT_EQ(frame.level, 48);
        EXPECT_EQ(to_room(frame, to_block(frame, Vec3{3, 4, 5})), (Vec3{3, 4, 5}));
    }
}

TEST(RoomFrame, ThreeFencesMeetAtAVertex) {
    const Shape shape = geom::make_shape(2, 20, 8);
    const RoomFrame frame = room_frame(shape, narrow_gates, 5);
    const auto walls = room_walls(shape, narrow_gates, frame);
    EXPECT_EQ(walls[0].end, 20);
    EXPECT_NEAR(walls[2].end, 24.6188f, 1e-3f);
    EXPECT_EQ(walls[2].border, qv_cube::Border::ridge);
    for (const float height : {0.0f, 4.0f}) {
        const Vec3 end = fence_point(shape, frame, 0, walls[2].end, height);
        EXPECT_NEAR(std::abs(end.x), std::abs(end.y), 1e-3f);
        EXPECT_NEAR(std::abs(end.x), std::abs(end.z), 1e-3f);
        EXPECT_NEAR(geom::height_at(shape, end), height, 1e-3f);
        EXPECT_NEAR(geom::height_at(shape, fence_point(shape, frame, 1, 7, height)), height, 1e-3f);
    }
}

}  // namespace qv_sim::map
