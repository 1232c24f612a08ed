#include "qv_game/hud/tags.hpp"

#include <gtest/gtest.h>

namespace qv_game {
namespace {

TEST(Tags, StandWhereThePictureShowsTheirPoint) {
    Eye eye{.place = {.translation = {5, 0, 0}}, .angle = engine::radians(90)};
    struct Case {
        Vec3 point;
        std::optional<Vec2> seen;
    };
    const Case cases[] = {
        {{5, 0, -3}, Vec2{0.5f, 0.5f}},
        {{6, 0.5f, -1}, Vec2{0.75f, 0.25f}},
        {{5, 0, 3}, {}},  // behind
        {{8, 0, -1}, {}},
        {{5, -2, -1}, {}},
    };
    for (const Case& c : cases) {
        const auto at = project_to_picture(eye, 2, c.point);
        ASSERT_EQ(at.has_value(), c.seen.has_value()) << c.point.x << ' ' << c.point.y << ' ' << c.point.z;
        if (!at) continue;
        EXPECT_NEAR(at->x, c.seen->x, 1e-5f);
        EXPECT_NEAR(at->y, c.seen->y, 1e-5f);
    }
}

}  // namespace
}  // namespace qv_game
