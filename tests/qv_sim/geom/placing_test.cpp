#include "qv_sim/geom/placing.hpp"

#include <gtest/gtest.h>
#include <limits>

namespace qv_sim::geom {

constexpr float room = 20;
constexpr Solid plank{.half = {4, 1, 0.5f}};
constexpr Solid log{.form = Form::Cylinder, .axis = 0, .half = {3, 0.5f, 0.5f}};
constexpr Solid post{.form = Form::Cylinder, .half = {1, 1, 2}};

TEST(Placing, QuarterTurnsSwapTheSidesAndNothingElse) {
    for (float turn : {90.0f, -90.0f, 270.0f, 450.0f}) {
        auto turned = place_turned(plank, {10, 10}, turn, room);
        ASSERT_TRUE(turned);
        EXPECT_EQ(turned->half, (Vec3{1, 4, 0.5f}));
        EXPECT_EQ(turned->turn, PlaneTurn{});
    }
    EXPECT_EQ(place_turned(log, {10, 10}, 90, room)->axis, 1);
    EXPECT_EQ(place_turned(plank, {10, 10}, -0.00001f, room)->half, plank.half);
    EXPECT_EQ(place_turned(post, {10, 10}, 45, room)->turn, PlaneTurn{});
}

TEST(Placing, ASolidMayTouchTheEdgeOfTheFloorButNotPassIt) {
    struct Case {
        Solid solid;
        Vec2 at;
        float turn;
        bool fits;
    };
    for (const auto& [solid, at, turn, fits] : {
             Case{plank, {4, 1}, 0, true},
             Case{plank, {3.99f, 1}, 0, false},
             Case{plank, {1, 16}, 90, true},
             Case{plank, {1, 16.01f}, 90, false},
             Case{plank, {3.6f, 10}, 45, true},  // (4 + 1) / √2 = 3.54 m to each side
             Case{plank, {3.5f, 10}, 45, false},
             Case{post, {1, 19}, 45, true},
             Case{{.half = {10.1f, 1, 1}}, {10, 10}, 0, false},
         }) {
        auto placed = place_turned(solid, at, turn, room);
        EXPECT_EQ(placed.has_value(), fits) << at.x << ' ' << at.y << ' ' << turn;
        EXPECT_TRUE(placed || placed.error() == PlacementError::off_floor);
    }
}

TEST(Placing, WhatHasNoSizeOrNoPointIsRefused) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(place_turned({.half = {1, 0, 1}}, {10, 10}, 0, room).error(), PlacementError::no_size);
    EXPECT_EQ(place_turned({.half = {1, 1, nan}}, {10, 10}, 0, room).error(), PlacementError::no_size);
    EXPECT_EQ(place_turned(plank, {nan, 10}, 0, room).error(), PlacementError::no_size);
    EXPECT_EQ(place_turned(plank, {10, 10}, nan, room).error(), PlacementError::no_size);
}

}  // namespace qv_sim::geom
