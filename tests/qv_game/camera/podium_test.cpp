#include "qv_game/camera/podium.hpp"

#include <gtest/gtest.h>

#include "qv_game/battle/battle.hpp"
#include "qv_game/camera/around.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {
namespace {

// Turns a layer with everybody on it.
void turn(TapeFrame& frame) {
    frame.turning = {.move = {.axis = 0, .layer = 1}, .done = 0.4f};
    for (Body& body : frame.fighters) {
        body.up = in_picture(frame, body.feet, body.up);
        body.facing = in_picture(frame, body.feet, body.facing);
        body.feet = in_picture(frame, body.feet);
    }
}

TEST(Podium, NothingHidesTheWinnerWhereverHeIs) {
    for (const std::uint64_t seed : {7, 8, 9}) {
        qv_film::Scenario scenario;
        scenario.seed = seed;
        scenario.bots = qv_ai::bot::Pilot::Idle;
        scenario.play_to = 310;
        const auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
        Sim sim = *battle->sim();
        TapeFrame frame = battle->shown;
        sim.results = qv_sim::sim::Box(qv_sim::sim::Results{});
        for (const bool turns : {false, true}) {
            if (turns) turn(frame);
            for (FighterId winner = 0; winner < sim.fighters.size(); ++winner) {
                const Body& body = frame.fighters[winner];
                sim.results->winner = winner;
                const auto eye = podium_eye(sim, frame, 1, 1);
                ASSERT_TRUE(eye) << seed << ": " << winner << (turns ? " while a layer turns" : "");
                const Vec3 chest = body.feet + body.up, at = eye->place.translation;
                EXPECT_GT(NearbyArena(sim, frame, body.feet).free_distance(chest, at, 0.05f),
                          0.99f * distance(chest, at))
                    << seed << ": " << winner;
            }
        }
    }
}

}  // namespace
}  // namespace qv_game
