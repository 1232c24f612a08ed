#include "qv_sim/geom/body.hpp"

#include <gtest/gtest.h>

namespace qv_sim::geom {

TEST(Body, RaysMeetCapsules) {
    const Vec3 feet{0, 0, 0.4f}, head{0, 0, 1.4f};
    const struct {
        Vec3 from, direction;
        std::optional<float> meets;
    } cases[] = {
        {{5, 0, 1}, {-1, 0, 0}, 4.6f},       {{200, 0, 1}, {-1, 0, 0}, 199.6f},    {{5, 0, 1}, {1, 0, 0}, {}},
        {{5, 0.41f, 1}, {-1, 0, 0}, {}},     {{5, 0.39f, 1}, {-1, 0, 0}, 4.911f},  {{0, 0, 5}, {0, 0, -1}, 3.2f},
        {{0.3f, 0, -5}, {0, 0, 1}, 5.1354f}, {{5, 0, 1.75f}, {-1, 0, 0}, 4.8063f}, {{5, 0, 1.81f}, {-1, 0, 0}, {}},
        {{0.2f, 0, 1}, {0, 0, 1}, 0},        {{0, 0, 5}, {0, 0, 0}, {}},
    };
    for (const auto& c : cases) {
        const auto distance = cast_at_capsule(c.from, c.direction, feet, head, 0.4f);
        ASSERT_EQ(distance.has_value(), c.meets.has_value()) << &c - cases;
        EXPECT_NEAR(distance.value_or(0), c.meets.value_or(0), 1e-3f) << &c - cases;
    }
    EXPECT_NEAR(*cast_at_capsule({5, 0, 0}, {-1, 0, 0}, {}, {}, 1), 4, 1e-4f);  // a ball
}

TEST(Body, RaysMeetPanelsWithinTheirEdges) {
    const Panel panel{{0, 0, 1}, {0, 1, 0}, {0, 0, 1}, 0.5f, 1};
    EXPECT_EQ(cast_at_panel({-3, 0.5f, 2}, {1, 0, 0}, panel), 3);
    EXPECT_EQ(cast_at_panel({3, 0, 1}, {-1, 0, 0}, panel), 3);
    EXPECT_FALSE(cast_at_panel({-3, 0.6f, 1}, {1, 0, 0}, panel));
    EXPECT_FALSE(cast_at_panel({-3, 0, 2.1f}, {1, 0, 0}, panel));
    EXPECT_FALSE(cast_at_panel({-3, 0, 1}, {-1, 0, 0}, panel));
    EXPECT_FALSE(cast_at_panel({0, -3, 1}, {0, 1, 0}, panel));
}

}  // namespace qv_sim::geom
