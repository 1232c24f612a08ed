#include "qv_game/camera/grading.hpp"

#include <cmath>
#include <gtest/gtest.h>

#include "qv_game/battle/battle.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {
namespace {

TEST(Grading, FollowsTheLightOfTheRoomWithinASecond) {
    qv_film::Scenario scenario;
    scenario.seed = 7;
    const auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
    Sim sim = *battle->sim();
    const Eye inside, far{.outside = 1};
    const RoomLight lit = room_light(sim, 0, inside);
    sim.lit = {};
    const RoomLight dark = room_light(sim, 0, inside), outside = room_light(sim, 0, far);
    EXPECT_GT(lit.exposure, dark.exposure);
    EXPECT_EQ(outside.temperature, 0);

    engine::render::Grading grading{.saturation = 1.2f};
    grade(grading, lit, 1 / 60.0f);
    EXPECT_NEAR(grading.exposure, lit.exposure * (1 - std::exp(-1 / 30.0f)), 1e-5f);
    grade(grading, lit, {});
    EXPECT_EQ(grading.exposure, lit.exposure);
    EXPECT_EQ(grading.saturation, 1.2f) << "the rest stays as it is";
}

}  // namespace
}  // namespace qv_game
