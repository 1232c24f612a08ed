#include "qv_sim/geom/trig.hpp"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace qv_sim::geom {
namespace {

constexpr float inf = std::numeric_limits<float>::infinity();

void expect_near(Vec3 a, Vec3 b) { EXPECT_LT(distance(a, b), 1e-6f) << a.x << ' ' << a.y << ' ' << a.z; }

}  // namespace

TEST(Trig, SineAndCosineAreExactAtQuarterTurns) {
    struct Case {
        float degrees, sin, cos;
    };
    for (const auto [degrees, sin, cos] : {Case{0, 0, 1}, {-0.0f, 0, 1}, {90, 1, -0.0f}, {-90, -1, 0}, {720, 0, 1}}) {
        const auto got = sin_cos_deg(degrees);
        EXPECT_EQ(got.sin, sin) << degrees;
        EXPECT_EQ(got.cos, cos) << degrees;
        EXPECT_EQ(std::signbit(got.sin), std::signbit(sin)) << degrees;
        EXPECT_EQ(std::signbit(got.cos), std::signbit(cos)) << degrees;
    }
    EXPECT_EQ(sin_cos_deg(-30).sin, sin_cos_deg(330).sin);
    EXPECT_TRUE(std::isnan(sin_cos_deg(inf).sin));
}

TEST(Trig, SineAndCosineAreTheNearestFloats) {
    for (float degrees = -400; degrees < 400; degrees += 0.37f) {
        const double radians = static_cast<double>(degrees) * 0.017453292519943295;
        const auto got = sin_cos_deg(degrees);
        EXPECT_NEAR(got.sin, std::sin(radians), 6e-8) << degrees;
        EXPECT_NEAR(got.cos, std::cos(radians), 6e-8) << degrees;
    }
}

TEST(Trig, AFrameLiesFlatUnderUp) {
    auto frame = frame_basis({0, 3, 0}, {1, 1, 0});
    expect_near(frame.forward, {1, 0, 0});
    expect_near(frame.side, {0, 0, 1});

    // No hint to use: the least aligned axis, x before y before z.
    for (const Vec3 hint : {Vec3{0, 2, 0}, Vec3{}, Vec3{inf, 0, 0}})
        EXPECT_EQ(frame_basis({0, 1, 0}, hint).forward, (Vec3{1, 0, 0}));
    EXPECT_EQ(frame_basis({}, {0, 0, 5}).side, (Vec3{-1, 0, 0})) << "without an up, up is y";
}

TEST(Trig, TheShortestRotationTakesOneDirectionToTheOther) {
    expect_near(rotation_between({2, 0, 0}, {0, 5, 0}, {1, 0, 3}), {0, 1, 3});
    expect_near(rotation_between({1, 0, 0}, {-1, 0, 0}, {1, 2, 3}), {-1, 2, -3});
    EXPECT_EQ(rotation_between({1, 0, 0}, {0, 1, 0}, {0x1p100f, 0, 0}).y, 0x1p100f);

    const Vec3 v{0.1f, 0.2f, 0.3f};
    EXPECT_EQ(rotation_between({1, 2, 3}, {1, 2, 3}, v), v);
    EXPECT_EQ(rotation_between({}, {1, 2, 3}, v), v);
    EXPECT_EQ(rotation_between({1, 2, 3}, {2, 4, 6}, v), v);
}

}  // namespace qv_sim::geom
