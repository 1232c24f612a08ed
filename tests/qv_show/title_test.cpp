#include "qv_show/title.hpp"

#include <cmath>
#include <gtest/gtest.h>

#include "qv_show/stage_floor.hpp"

namespace qv_show {
namespace {

Vec3 seen_from(const engine::Transform& camera, Vec3 point) {
    return engine::rotate(engine::inverse(camera.rotation), point - camera.translation);
}

TEST(Title, TheCubeStandsBehindTheHeroWhereverItsMiddleIs) {
    for (const float aspect : {2.2f, 1.78f, 1.2f, 0.5f})
        for (const float radius : {42.64f, 80.0f}) {
            const Framing framing = opening_framing(aspect);
            const Title title = title_of(framing, aspect, radius);
            const float half = std::tan(title.angle / 2);
            const Vec3 cube = seen_from(title.camera, {});
            const float across = cube.x / -cube.z / half / aspect, up = cube.y / -cube.z / half;
            EXPECT_NEAR((across + 1) / 2, framing.across, 1e-3f);
            EXPECT_NEAR((1 - up) / 2, framing.down, 1e-3f);
            EXPECT_NEAR(std::asin(radius / length(cube)), title.angle / 2 * framing.fraction, 0.01f);

            const Vec3 hero = seen_from(title.camera, title.stage.translation);
            EXPECT_LT(hero.z, -2);
            EXPECT_LT(std::abs(hero.x), 0.01f);
            const Vec3 up_there = engine::rotate(title.stage.rotation, {0, 1, 0});
            EXPECT_GT(dot(up_there, engine::rotate(title.camera.rotation, {0, 1, 0})), 0.9f);
        }
}

TEST(StageFloor, IsThereUnderTheHeroAndEndsInNothingAroundHim) {
    const StageMeshes stage = stage_floor();
    float under = 0, edge = 0;
    for (std::size_t i = 0; i < stage.tiles.positions.size(); ++i) {
        const Vec3 at = stage.tiles.positions[i];
        const float there = stage.tiles.colours[i].w;
        if (length(at) < 0.5f) under = std::max(under, there);
        if (std::abs(at.x) > 2.59f || at.z < -2.79f) edge = std::max(edge, there);
    }
    EXPECT_EQ(under, 1);
    EXPECT_LT(edge, 0.1f);
}

}  // namespace
}  // namespace qv_show
