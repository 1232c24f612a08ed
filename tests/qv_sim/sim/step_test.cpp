#include <gtest/gtest.h>
#include <vector>

#include "qv_base/invariant.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/small_match.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::sim {
namespace {

TEST(Step, WantsOneCommandPerFighter) {
    auto sim = small_match(2);
    const std::vector<Command> commands(3);
    EXPECT_THROW(sim.step(std::span(commands).first(1)), qv_base::InvariantBroken);
    EXPECT_EQ(sim.step(commands), nullptr);
    EXPECT_EQ(sim.tick, 1u);
    EXPECT_THROW(sim.step_replica(2, {}), qv_base::InvariantBroken);
}

TEST(Step, StandsStillOnceItIsOver) {
    auto sim = small_match(1);
    sim.results = Box(Results{.rows = {}, .end = 0, .winner = 0});
    const std::vector<Command> commands(1);
    EXPECT_EQ(sim.step(commands), sim.results.get());
    sim.step_replica(0, {});
    EXPECT_EQ(sim.tick, 0u);
}

TEST(Step, ACopyGoesOnByItself) {
    auto sim = small_match(1);
    auto copy = sim;
    copy.fighters[0].health = 5;
    const std::vector<Command> commands(1);
    sim.step(commands);
    EXPECT_EQ(copy.tick, 0u);
    EXPECT_EQ(sim.fighters[0].health, sim.fighters[0].full_health);
    EXPECT_NE(sim.laid.get(), copy.laid.get());
}

// They travel over the network, where an older program may read them.
TEST(Event, KindsKeepTheirNumbers) {
    const std::pair<Event, int> numbers[] = {
        {PhaseChanged{}, 0},   {Damaged{}, 9},        {WallPassed{}, 18},    {VinesGrabbed{}, 61}, {Healed{}, 21},
        {ShieldOpening{}, 29}, {QueuedShot{}, 74},    {ShieldStopped{}, 31}, {GuardianCame{}, 36}, {GuardianBlow{}, 41},
        {Fell{}, 52},          {LineWithdrawn{}, 47}, {MatchEnded{}, 25},
    };
    for (const auto& [event, number] : numbers) EXPECT_EQ(Events::info[event.index()].number, number);
}

}  // namespace
}  // namespace qv_sim::sim
