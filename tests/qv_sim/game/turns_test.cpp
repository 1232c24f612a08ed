#include "qv_sim/game/turns.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_cube/solver.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/mode/matches.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/numbers.hpp"

namespace qv_sim::game {

namespace {

using config::GameMode;
using enum TurnRefusal;

Sim match_with_turner(GameMode mode, int size = 2, std::uint64_t seed = 1) {
    Sim sim = match(mode, size, seed);
    sim.fighters[3].played_by_person = true;
    sim.fighters[3].ability = config::Ability::WorldTwist;
    return sim;
}

void order(Sim& sim, qv_cube::Move move) {
    std::vector<Command> commands(sim.fighters.size());
    commands[3].twist = move;
    sim.step(commands);
}

TEST(Turns, TheFirstReasonAgainstATurnIsGiven) {
    struct Case {
        const char* what;
        void (*change)(Sim&);
        TurnRefusal why;
    };
    for (const auto& [what, change, why] : std::initializer_list<Case>{
             {"bot", [](Sim& sim) { sim.fighters[3].played_by_person = false; }, bot},
             {"other ability", [](Sim& sim) { sim.fighters[3].ability = config::Ability::Heal; }, no_ability},
             {"dead", [](Sim& sim) { sim.fighters[3].health = 0; }, dead},
             {"down with a grenade",
              [](Sim& sim) {
                  sim.fighters[3].fall = Fall{};
                  sim.fighters[3].hand.state = HandState::held;
              },
              down},
             {"scramble", [](Sim& sim) { sim.tick = 299; }, stasis},
             {"grenade", [](Sim& sim) { sim.fighters[3].hand.state = HandState::held; }, grenade},
             {"resting", [](Sim& sim) { sim.fighters[3].twist_ready_at = 2000; }, resting},
             {"tired", [](Sim& sim) { sim.fighters[3].stamina = 160 * 60 - 1; }, stamina},
             {"solved", [](Sim& sim) { sim.tick = sim.mode->plan.solved_at; }, phase},
             {"over", [](Sim& sim) { sim.results = Box(Results{}); }, ended},
         }) {
        Sim sim = match_with_turner(GameMode::BattleRoyale);
        sim.tick = 1000;
        sim.calendar->twists.clear();
        EXPECT_TRUE(check_turn(sim, 3, {0, 0, 1})) << what;
        change(sim);
        const auto verdict = check_turn(sim, 3, {0, 0, 1});
        ASSERT_FALSE(verdict) << what;
        EXPECT_EQ(verdict.error(), why) << what;
    }
    const Sim still = match_with_turner(GameMode::MenuBackdrop);
    EXPECT_EQ(check_turn(still, 3, {0, 0, 2}).error(), no_layer);
}

TEST(Turns, TheDialogShowsWhatEveryTurnWouldBring) {
    Sim sim = match_with_turner(GameMode::BattleRoyale);
    sim.tick = 1000;
    sim.calendar->twists.clear();
    const auto previews = preview_turns(sim, 3);
    EXPECT_EQ(previews.size(), 12u);  // two layers of three axes, both ways
    for (const auto& preview : previews) {
        EXPECT_EQ(preview.refusal.has_value(), !check_turn(sim, 3, preview.move));
        if (preview.refusal) continue;
        EXPECT_EQ(preview.after, AfterTurn::new_solution);
        EXPECT_GT(preview.solved_after, sim.tick);
    }
    EXPECT_TRUE(std::ranges::any_of(previews, [](const TurnPreview& preview) { return !preview.refusal; }));
}

TEST(Turns, ABattleRoyaleIsStillSolved) {
    for (const int size : {2, 3, 4})
        for (const Tick at : {300u, 1800u, 3900u, 7000u}) {
            Sim sim = match_with_turner(GameMode::BattleRoyale, size, at);
            sim.undecided = true;
            idle_until(sim, at);
            order(sim, {1, 2, 0});
            if (!sim.calendar->turn) continue;  // a layer turned just then
            EXPECT_LT(sim.fighters[3].stamina, 50u * 60);
            const auto plan = sim.mode->plan;
            EXPECT_LE(plan.sudden_at, sim.config->modes.player_turn.longest);
            idle_until(sim, at + 181);
            EXPECT_FALSE(sim.calendar->turn);
            idle_until(sim, plan.solved_at);
            EXPECT_TRUE(std::ranges::all_of(sim.cube.blocks(), [&](auto o) { return o == sim.cube.orientations[0]; }))
                << size << " at " << at;
            idle_until(sim, plan.final_at);
            EXPECT_EQ(sim.lit, RoomSet{plan.final_room});
        }
}

TEST(Turns, ComeAMinuteApartEvenAcrossADeath) {
    Sim sim = match_with_turner(GameMode::Deathmatch);
    auto& turner = sim.fighters[3];
    std::vector<Tick> at;
    while (at.size() < 2 && sim.tick < 6000) {
        turner.stamina = sim.numbers->stamina->full;
        order(sim, {0, 1, 1});
        const auto turns = events<PlayerTwist>(sim);
        if (turns.size() == at.size()) continue;
        at.push_back(sim.tick);
        if (at.size() == 1) kill(sim, 3, {});
    }
    ASSERT_EQ(at.size(), 2u);
    EXPECT_GE(at[1] - at[0], 3600u);
    EXPECT_LT(at[1] - at[0], 3600u + 600);  // when no layer turns by itself
    EXPECT_EQ(turner.deaths, 1);
}

TEST(Turns, OnlyOneOfTwoOrdersIsTaken) {
    Sim sim = match_with_turner(GameMode::Deathmatch);
    sim.fighters[4] = sim.fighters[3];
    sim.fighters[4].number = 4;
    idle_until(sim, 22 + 24 * 20);
    std::vector<Command> commands(sim.fighters.size());
    commands[3].twist = commands[4].twist = qv_cube::Move{0, 1, 1};
    sim.step(commands);
    const auto turns = events<PlayerTwist>(sim);
    ASSERT_EQ(turns.size(), 1u);
    EXPECT_EQ(turns[0].fighter, 3);
    EXPECT_EQ(turns[0].end, sim.tick + 180);
}

}  // namespace

}  // namespace qv_sim::game
