#include "qv_sim/movement/movement.hpp"

#include <array>
#include <gtest/gtest.h>

#include "qv_sim/arena/test_arena.hpp"

namespace qv_sim::movement {
namespace {

const MoveTerms running{.speed = 6,
                        .backward_factor = 0.8f,
                        .crouch_factor = 0.5f,
                        .acceleration = 60,
                        .air_factor = 0.3f,
                        .jump_speed = 6.9f,
                        .gravity = 20,
                        .body = arena::test_fighter};

Motion standing_at(Vec3 feet, Vec3 up, Vec3 facing) { return {feet, {}, up, facing, true, true}; }

}  // namespace

TEST(Movement, ARunGoesOnOverTheRidge) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    Motion body = standing_at({15, 10, 28}, {0, 0, 1}, {1, 0, 0});
    for (int tick = 0; tick < 240; ++tick) {
        step({*arena, cube}, running, {.direction = {0, 1}}, body);
        EXPECT_TRUE(body.grounded);
        EXPECT_NEAR(length(body.velocity), tick < 6 ? length(body.velocity) : 6, 0.1f);
    }
    EXPECT_NEAR(body.position.x, 28, 1e-3f);  // now down the next face
    EXPECT_EQ(body.up, (Vec3{1, 0, 0}));
    EXPECT_LT(body.velocity.z, -5.9f);
    EXPECT_LT(body.facing.z, -0.99f);
}

TEST(Movement, KeysSetThePace) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const struct {
        MoveInput input;
        Vec3 velocity;
    } cases[] = {
        {{.direction = {0, 1}}, {6, 0, 0}},
        {{.direction = {0, -1}}, {-4.8f, 0, 0}},
        {{.direction = {1, 0}}, {0, -6, 0}},
        {{.direction = {1, 1}}, {4.2426f, -4.2426f, 0}},
        {{.direction = {0, 1}, .crouch = true}, {3, 0, 0}},
        {{.direction = {0, std::numeric_limits<float>::infinity()}}, {0, 0, 0}},
    };
    for (const auto& c : cases) {
        Motion body = standing_at({10, 10, 28}, {0, 0, 1}, {1, 0, 0});
        for (int tick = 0; tick < 10; ++tick) step({*arena, cube}, running, c.input, body);
        EXPECT_LT(distance(body.velocity, c.velocity), 1e-3f) << &c - cases;
    }
}

TEST(Movement, AJumpRisesAndLands) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    Motion body = standing_at({10, 10, 28}, {0, 0, 1}, {1, 0, 0});
    step({*arena, cube}, running, {.jump = true, .crouch = true}, body);
    EXPECT_TRUE(body.grounded);
    float highest = 0;
    int ticks = 0;
    do {
        step({*arena, cube}, running, {.jump = true}, body);
        highest = std::max(highest, body.position.z - 28);
        ++ticks;
    } while (!body.grounded && ticks < 100);
    EXPECT_NEAR(highest, 1.19f, 0.02f);
    EXPECT_NEAR(ticks, 41, 1);
    step({*arena, cube}, running, {}, body);
    step({*arena, cube}, running, {}, body);
    EXPECT_EQ(body.velocity, Vec3{});
}

TEST(Movement, WallsStopAndGatesLetThrough) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    for (const float speed : {6.0f, 50.0f}) {
        MoveTerms terms = running;
        terms.speed = speed;
        terms.acceleration = 1e4f;
        Motion at_wall = standing_at({5, 5, 28}, {0, 0, 1}, {-1, 0, 0});
        Motion at_gate = standing_at({5, 10, 28}, {0, 0, 1}, {-1, 0, 0});
        for (int tick = 0; tick < 90; ++tick) {
            step({*arena, cube}, terms, {.direction = {0, 1}}, at_wall);
            step({*arena, cube}, terms, {.direction = {0, 1}}, at_gate);
        }
        EXPECT_NEAR(at_wall.position.x, 0.65f, 1e-3f);
        EXPECT_LT(at_gate.position.x, -3);
    }
    Motion above = standing_at({5, 5, 50}, {0, 0, 1}, {-1, 0, 0});
    above.velocity = {-6, 0, 0};
    for (int tick = 0; tick < 50; ++tick) step({*arena, cube}, running, {.direction = {0, 1}}, above);
    EXPECT_GT(above.position.z, 33);
    EXPECT_GT(above.position.x, 0.6f) << "nobody gets over a wall, however high";
}

TEST(Movement, NobodyCrossesTheVeilsOfATurningLayer) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const arena::Site turning{*arena, cube, map::veils_beside(2, 0, 1)};
    for (const float side : {1.0f, -1.0f}) {
        Motion body = standing_at({side * 0.1f, 10, 28}, {0, 0, 1}, {-side, 0, 0});
        for (int tick = 0; tick < 60; ++tick) step(turning, running, {.direction = {0, 1}}, body);
        EXPECT_NEAR(body.position.x, side * 0.4f, 1e-4f);
    }
}

TEST(Movement, ABlastThrowsNoFasterThanFifty) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    Motion body = standing_at({10, 10, 60}, {0, 0, 1}, {1, 0, 0});
    body.grounded = false;
    body.velocity = {0, 0, 80};
    step({*arena, cube}, running, {}, body);
    EXPECT_NEAR(length(body.velocity), 50, 1e-3f);
    body.velocity = {std::numeric_limits<float>::quiet_NaN(), 0, 0};
    step({*arena, cube}, running, {}, body);
    EXPECT_EQ(body.velocity, Vec3{});
    EXPECT_TRUE(qv_base::is_finite(body.position));
}

TEST(Movement, BodiesPartAndStopRunningTogether) {
    const auto pair = [](float gap) {
        std::array both{standing_at({0, 0, 28}, {0, 0, 1}, {1, 0, 0}), standing_at({gap, 0, 28}, {0, 0, 1}, {1, 0, 0})};
        both[0].velocity = {4, 0, 0};
        return both;
    };
    auto near = pair(0.75f);
    separate_all(arena::test_fighter, std::array{CrowdBody{&near[0]}, CrowdBody{&near[1]}});
    EXPECT_NEAR(near[0].position.x, -0.025f, 1e-5f);
    EXPECT_NEAR(near[1].position.x, 0.775f, 1e-5f);
    EXPECT_NEAR(near[0].velocity.x, 2, 1e-5f);
    EXPECT_NEAR(near[1].velocity.x, 2, 1e-5f);

    auto alone = pair(0.75f);
    separate_one(arena::test_fighter, std::array{CrowdBody{&alone[0]}, CrowdBody{&alone[1]}}, 1);
    EXPECT_EQ(alone[0].position.x, 0);
    EXPECT_EQ(alone[1].position, near[1].position);
    EXPECT_EQ(alone[1].velocity, near[1].velocity);

    auto held = pair(0.75f);
    separate_all(arena::test_fighter, std::array{CrowdBody{&held[0]}, CrowdBody{&held[1], true}});
    EXPECT_NEAR(held[0].position.x, -0.05f, 1e-5f);
    EXPECT_NEAR(held[0].velocity.x, 0, 1e-5f);
    EXPECT_EQ(held[1], pair(0.75f)[1]);

    auto same = pair(0);
    separate_all(arena::test_fighter, std::array{CrowdBody{&same[0]}, CrowdBody{&same[1]}});
    EXPECT_NEAR(distance(same[0].position, same[1].position), 0.1f, 1e-5f);

    auto apart = pair(0.81f);
    separate_all(arena::test_fighter, std::array{CrowdBody{&apart[0]}, CrowdBody{&apart[1]}});
    EXPECT_EQ(apart, pair(0.81f));
}

}  // namespace qv_sim::movement
