#include "qv_ai/bot/scripted.hpp"

#include <gtest/gtest.h>

#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/perception.hpp"

namespace qv_ai::bot {

namespace {

qv_sim::sim::Perception standing_fighter() {
    qv_sim::sim::Perception perception;
    perception.self.up = {0, 1, 0};
    perception.self.facing = {1, 0, 0};
    return perception;
}

}  // namespace

TEST(ScriptedBrain, WandersOnAndTurnsNowAndThen) {
    const auto perception = standing_fighter();
    ScriptedBrain brain = scripted_brain(Pilot::Wander, 5, 3), twin = brain;
    int held = 0;
    for (int tick = 0; tick < 5000; ++tick) {
        const auto command = think(brain, perception);
        EXPECT_EQ(command, think(twin, perception));
        EXPECT_EQ(command.wish, (qv_base::Vec2{0, 1}));
        if (command.look == qv_base::Vec3{}) {
            ++held;
            continue;
        }
        EXPECT_NEAR(length(command.look), 1, 1e-5);
        EXPECT_FLOAT_EQ(command.look.y, 0);
        EXPECT_TRUE(tick == 0 || (held >= 29 && held < 120)) << held;
        held = 0;
    }
}

TEST(ScriptedBrain, AGunnerFiresBurstsAndWithoutRoundsTakesTheSword) {
    auto perception = standing_fighter();
    ScriptedBrain brain = scripted_brain(Pilot::Gunner, 5, 3);
    int burst = 0, bursts = 0;
    for (int tick = 0; tick < 20000; ++tick) {
        const auto command = think(brain, perception);
        EXPECT_LE(command.weapon, 1);
        if (command.fire) {
            ++burst;
        } else if (burst > 0) {
            EXPECT_GE(burst, 20);
            ++bursts;
            burst = 0;
        }
    }
    EXPECT_GT(bursts, 50);
    EXPECT_EQ(think(brain = scripted_brain(Pilot::Idle, 5, 3), perception), qv_sim::sim::Command{});
}

}  // namespace qv_ai::bot
