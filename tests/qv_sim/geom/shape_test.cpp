#include "qv_sim/geom/shape.hpp"

#include <gtest/gtest.h>

#include "qv_sim/geom/footprint.hpp"
#include "qv_sim/geom/turned.hpp"

namespace qv_sim::geom {

using qv_cube::Face;

TEST(Shape, EveryPointHasANearestFloor) {
    const Shape shape = make_shape(2, 20, 8);
    const float half_root = std::sqrt(0.5f), third_root = std::sqrt(1 / 3.0f);
    const struct {
        Vec3 point, floor, up;
        float height;
    } cases[] = {
        {{3, -5, 30}, {3, -5, 28}, {0, 0, 1}, 2},
        {{-40, 2, 3}, {-28, 2, 3}, {-1, 0, 0}, 12},
        {{30, 5, 30}, {20 + 8 * half_root, 5, 20 + 8 * half_root}, {half_root, 0, half_root}, 6.1421f},
        {{30, -30, 30},
         {20 + 8 * third_root, -20 - 8 * third_root, 20 + 8 * third_root},
         {third_root, -third_root, third_root},
         9.3205f},
        {{0, 0, 0}, {28, 0, 0}, {1, 0, 0}, -28},  // ties go to x before y before z
        {{1, -7, 7}, {1, -28, 7}, {0, -1, 0}, -21},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Floor floor = nearest_floor(shape, c.point);
        EXPECT_LT(distance(floor.point, c.floor), 1e-4f);
        EXPECT_LT(distance(floor.up, c.up), 1e-6f);
        EXPECT_NEAR(floor.height, c.height, 1e-4f);
    }
}

TEST(Shape, APointOnACutBelongsToTheUpperCell) {
    const Shape shape = make_shape(3, 20, 8);
    const auto under = [&](Vec3 point) { return spot_under(shape, point); };
    EXPECT_EQ(under({-10, 10, 50}).cell, (qv_cube::Cell{1, 2, 2}));
    EXPECT_EQ(under({-10.01f, 9.99f, -50}).cell, (qv_cube::Cell{0, 1, 0}));
    EXPECT_EQ(under({0, 0, 0}).face, Face::x_pos);
    EXPECT_EQ(under({-35, 36, -36}).face, Face::y_pos);
    EXPECT_EQ(under({-35, 35, -36}).face, Face::z_neg);
}

TEST(Turned, GoesThereAndBack) {
    const Vec3 v{1, 2, 3};
    EXPECT_EQ(turned(5, v), (Vec3{1, -3, 2}));
    EXPECT_EQ(turned(8, v), (Vec3{-2, 1, 3}));
    for (qv_cube::Orientation o = 0; o < qv_cube::orientation_count; ++o) EXPECT_EQ(turned_back(o, turned(o, v)), v);
    EXPECT_TRUE(std::signbit(turned(1, Vec3{0, 1, 2}).x));  // nothing is subtracted from 0
}

TEST(Footprint, GapsAreNeverBelowZero) {
    const Footprint disc = Disc{{0, 0}, 1}, rect = Rect{{3, -1}, {5, 1}}, far_rect = Rect{{8, 5}, {9, 6}};
    EXPECT_FLOAT_EQ(gap(disc, rect), 2);
    EXPECT_FLOAT_EQ(gap(rect, far_rect), 5);
    EXPECT_EQ(gap(disc, Footprint{Disc{{1.5f, 0}, 1}}), 0);
    EXPECT_EQ(gap(disc, Footprint{Disc{{2, 0}, 1}}), 0);
    EXPECT_FLOAT_EQ(gap(disc, Lane{{-5, 3}, {5, 3}, 0.5f}), 1.5f);
    EXPECT_FLOAT_EQ(gap(rect, Lane{{0, 3}, {10, 3}, 0.5f}), 1.5f);
    EXPECT_EQ(gap(rect, Lane{{0, 0}, {10, 0.5f}, 0}), 0);
    EXPECT_TRUE(contains(rect, {3, 1}));
    EXPECT_FALSE(contains(disc, {0.8f, 0.8f}));
}

}  // namespace qv_sim::geom
