#include "qv_film/scenario.hpp"

#include <gtest/gtest.h>
#include <stdexcept>

#include "qv_film/arrows.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_film {

namespace {

Started begun(const Scenario& scenario) {
    auto started = start(scenario, qv_match::RuleSet::shared());
    if (!started) throw std::runtime_error(started.error());
    return std::move(*started);
}

const qv_sim::sim::Fighter& player_of(const Started& started) {
    return started.host.sim.fighters[started.host.seat_fighters[started.player]];
}

}  // namespace

TEST(Scenario, BeginsEveryGameModeWithThePlayerAsAsked) {
    for (const GameMode mode : modes_with(&qv_sim::config::GameTraits::playable)) {
        const auto started = begun({.seed = 5, .mode = mode, .race = Race::Geodes, .bots = Pilot::Gunner});
        const auto& player = player_of(started);
        EXPECT_TRUE(player.played_by_person);
        EXPECT_EQ(player.race, Race::Geodes) << qv_base::name_of(mode);
        EXPECT_TRUE(!qv_sim::config::traits_of(mode).one_player || player.number == 0) << qv_base::name_of(mode);
    }
    EXPECT_EQ(start({.mode = GameMode::Tutorial, .size = 3}, qv_match::RuleSet::shared()).error(),
              "the game mode number 3 plays on the Cube 2×2×2 only, not on the Cube 3×3×3");
}

TEST(Scenario, AnAutopilotHoldsTheKeysItIsToldTo) {
    auto started = begun({.autopilot = Pilot::Idle,
                          .hold = {.pace = Pace::run,
                                   .use_ability = true,
                                   .ultimate = true,
                                   .ability = qv_sim::config::Ability::Shield,
                                   .ultimate_charge = 100}});
    const auto& player = player_of(started);
    EXPECT_EQ(player.ultimate.charge, qv_sim::game::full_bar(started.host.sim));
    while (started.host.sim.tick < 330) started.host.step();
    EXPECT_GT(length(player.motion.velocity), 1);
    EXPECT_NE(player.shield.phase, qv_sim::sim::ShieldPhase::closed);
    EXPECT_NE(player.ultimate.until, 0u);
}

TEST(Scenario, PlaysAJournalAndThenStandsStill) {
    auto first = begun({.seed = 9, .bots = Pilot::Gunner});
    first.host.records = true;
    for (Tick tick = 0; tick < 500; ++tick) {
        first.host.put_input(first.player, tick, {.wish = {0, 1}});
        first.host.step();
    }
    Scenario replay;
    replay.script = std::make_shared<const qv_match::Journal>(qv_match::Journal::of(first.host));
    auto again = begun(replay);
    for (int i = 0; i < 600; ++i) again.host.step();
    EXPECT_EQ(again.host.sim.tick, 500u);
    EXPECT_TRUE(again.host.is_over());
    EXPECT_EQ(player_of(again).motion.position, player_of(first).motion.position);
}

// On the upper face, looking along -z.
TEST(Arrows, TurnTheLayerThatThePlayerSees) {
    const auto axes = turn_axes(qv_cube::Face::y_pos, {0.1f, 0, -1});
    const auto carried = [&](Arrow arrow, Vec3 from) {
        return qv_sim::geom::turned(qv_cube::quarter_turn(arrow_move(axes, 2, arrow)), from);
    };
    const Vec3 up{0, 1, 0}, ahead{0, 0, -1}, right{1, 0, 0};
    EXPECT_EQ(carried(Arrow::left_away, up), ahead);
    EXPECT_EQ(carried(Arrow::right_toward, up), -ahead);
    EXPECT_EQ(carried(Arrow::far_left, up), -right);
    EXPECT_EQ(carried(Arrow::own_cw, ahead), right);
    EXPECT_EQ(arrow_move(axes, 2, Arrow::left_away).layer, 0);
    EXPECT_EQ(arrow_move(axes, 2, Arrow::right_away).layer, 1);
    EXPECT_EQ(arrow_move(axes, 2, Arrow::far_left).layer, 0);
    EXPECT_EQ(arrow_move(axes, 2, Arrow::own_cw).layer, 1);
}

}  // namespace qv_film
