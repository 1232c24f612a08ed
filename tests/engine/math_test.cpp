#include "engine/math.hpp"

#include <gtest/gtest.h>

namespace engine {
namespace {

void expect_near(Vec3 a, Vec3 b) { EXPECT_LT(distance(a, b), 1e-5f) << a.x << ' ' << a.y << ' ' << a.z; }

TEST(Math, TransformsScaleThenTurnThenMove) {
    Transform place{{1, 2, 3}, about_axis({0, 1, 0}, radians(90)), {2, 3, 4}};
    expect_near(place.affine().point({1, 1, 1}), {5, 5, 1});
    expect_near(inverse(place.affine()).point({5, 5, 1}), {1, 1, 1});
}

TEST(Math, LookingAtPutsTheTargetStraightAhead) {
    for (Vec3 target : {Vec3{4, 5, 6}, Vec3{0, 9, 0}, Vec3{0, -9, 0}, Vec3{-3, 0, 1}}) {
        Affine view = inverse(looking_at({0, 1, 0}, target).affine());
        expect_near(view.point(target), {0, 0, -distance(target, {0, 1, 0})});
    }
}

TEST(Math, PerspectiveReversesDepth) {
    Mat4 projection = perspective(radians(90), 2, 0.1f);
    auto seen = [&](Vec3 p) {
        Vec4 clip = projection * with_w(p, 1);
        return xyz(clip) / clip.w;
    };
    expect_near(seen({0, 0, -0.1f}), {0, 0, 1});
    expect_near(seen({4, 2, -2}), {1, 1, 0.05f});
    Vec4 back = inverse(projection) * (projection * Vec4{1, 2, -3, 1});
    expect_near(xyz(back), {1, 2, -3});
}

TEST(Math, SlerpTakesTheShorterWay) {
    Quat a = about_axis({0, 1, 0}, radians(10)), b = about_axis({0, 1, 0}, radians(50));
    Quat far{-b.x, -b.y, -b.z, -b.w};
    expect_near(rotate(slerp(a, far, 0.5f), {1, 0, 0}), rotate(about_axis({0, 1, 0}, radians(30)), {1, 0, 0}));
    expect_near(rotate(rotation_of(Transform{{}, b, {1, 2, 3}}.affine()), {1, 2, 3}), rotate(b, {1, 2, 3}));
}

}  // namespace
}  // namespace engine
