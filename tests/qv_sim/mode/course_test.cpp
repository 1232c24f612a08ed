#include <algorithm>
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/mode/matches.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"

namespace qv_sim::mode {

namespace {

using config::GameMode;

// Takes fighters out at the end of a tick, as a shot of fighter 0 would.
void strike_down(Sim& sim, FighterId fighter) { game::kill(sim, fighter, {by_weapon(0, config::Weapon::Pistol)}); }

TEST(Course, ABattleRoyaleKeepsItsPlan) {
    for (std::uint64_t seed = 0; seed < 20; ++seed) {
        const auto plan = battle_royale_plan(*config::shared(), 2, seed);
        const auto moves = static_cast<Tick>(plan.solve.size());
        EXPECT_TRUE(moves == 5 || moves == 6);
        EXPECT_EQ(plan.scramble.size(), plan.solve.size());
        EXPECT_EQ(plan.scramble.back().commit, 300u);
        EXPECT_EQ(plan.solve[0], (Twist{plan.solve[0].move, 300, 1740, 1920, 2100}));
        EXPECT_EQ(plan.solved_at, 300 + 1800 * moves);
        ASSERT_EQ(plan.blackouts.size(), 7u);
        EXPECT_EQ(plan.blackouts[0].at, plan.solved_at + 1800);
        EXPECT_EQ(plan.blackouts[0].announce, plan.solved_at);
        EXPECT_EQ(plan.sudden_at, plan.solved_at + 7 * 1800 + 1800);
        EXPECT_EQ(plan.sudden_end, plan.sudden_at + 600);
    }
}

TEST(Course, TheCubeIsSolvedAgainAndGoesDark) {
    for (const int size : {2, 3, 4}) {
        auto sim = match(GameMode::BattleRoyale, size);
        sim.undecided = true;
        const auto plan = sim.mode->plan;
        idle_until(sim, plan.scramble_end);
        EXPECT_NE(sim.cube, qv_cube::Cube{.size = sim.cube.size});
        idle_until(sim, plan.final_at);
        EXPECT_EQ(sim.lit, RoomSet{plan.final_room});
        EXPECT_EQ(sim.darkened, plan.blackouts.size());
        EXPECT_TRUE(std::ranges::all_of(sim.cube.blocks(), [&](auto o) { return o == sim.cube.orientations[0]; }));
        EXPECT_TRUE(events<SuddenDeath>(sim).empty());
        idle_until(sim, plan.sudden_at);
        EXPECT_EQ(events<SuddenDeath>(sim).size(), 1u);
        EXPECT_EQ(phase_at(plan, sim.tick), MatchPhase::sudden_death);
    }
}

// A scramble may be over before it has begun, and a decided match at once.
TEST(Course, TheShortestTimesAreLongEnough) {
    auto config = config::embedded();
    config.flow.scramble_duration = {1};
    config.flow.scramble_move_counts = {1};
    config.flow.event_interval = {2};
    config.flow.sizes.clear();
    config.flow.twist_warning = config.flow.twist_rotation = config.flow.blackout_flash_lead = {1};
    config.flow.end_delay = {0};
    const auto shared = share(config);
    for (const std::uint8_t size : {std::uint8_t{2}, std::uint8_t{3}, std::uint8_t{4}}) {
        Sim sim = *Sim::with_teams({.config = shared, .seed = 5, .size = size});
        sim.undecided = true;
        idle_until(sim, sim.mode->plan.final_at + 1);
        EXPECT_EQ(sim.lit, RoomSet{sim.mode->plan.final_room});
        EXPECT_TRUE(std::ranges::all_of(sim.cube.blocks(), [&](auto o) { return o == sim.cube.orientations[0]; }));
        sim.undecided = false;
        EXPECT_TRUE(idle_until(sim, 10000));
    }
}

TEST(Course, TheLastTeamWins) {
    auto sim = match(GameMode::BattleRoyale);
    idle_until(sim, 1000);
    for (FighterId i = 2; i < 24; ++i) strike_down(sim, i);
    idle_until(sim, 1010);
    EXPECT_FALSE(sim.staged);
    strike_down(sim, 1);
    idle_until(sim, 1011);
    ASSERT_TRUE(sim.staged);
    idle_until(sim, 1070);
    sim.fighters[0].kills += 5;
    const auto* results = idle_until(sim, 5000);
    ASSERT_TRUE(results);
    EXPECT_EQ(results->end, 1011u);
    EXPECT_EQ(sim.tick, 1131u);
    EXPECT_EQ(results->winner, 0);
    EXPECT_EQ(results->rows[0].kills, 23);
    EXPECT_EQ(results->rows[1].fighter, 1);
    EXPECT_EQ(results->rows[1].place, 2);
    EXPECT_EQ(results->rows[2].place, 3);
    EXPECT_EQ(results->rows[23].place, 3);
    EXPECT_EQ(events<MatchEnded>(sim).size(), 1u);
    idle_until(sim, 2000);
    EXPECT_EQ(sim.tick, 1131u);
}

TEST(Course, ATeamAloneHasWonWhenTheFightBegins) {
    auto sim = match(GameMode::BattleRoyale);
    for (FighterId i = 1; i < 24; ++i) strike_down(sim, i);
    const auto* results = idle_until(sim, 1000);
    ASSERT_TRUE(results);
    EXPECT_EQ(results->end, 300u);
    EXPECT_EQ(sim.tick, 420u);
}

TEST(Course, NobodyWinsWhenAllDieTogether) {
    auto sim = match(GameMode::BattleRoyale);
    idle_until(sim, 1000);
    for (FighterId i = 2; i < 24; ++i) strike_down(sim, i);
    idle_until(sim, 1001);
    strike_down(sim, 0);
    strike_down(sim, 1);
    const auto* results = idle_until(sim, 2000);
    ASSERT_TRUE(results);
    EXPECT_FALSE(results->winner);
    EXPECT_EQ(results->rows[0].place, 2);
    EXPECT_EQ(results->rows[1].place, 2);
    EXPECT_EQ(results->rows[2].place, 3);
}

TEST(Course, ATeamGoesOutTogether) {
    auto sim = *Sim::with_teams({.config = config::shared(), .seed = 1, .teams = {.team_size = 2}});
    idle_until(sim, 400);
    const auto hurt = [&](FighterId fighter) {
        sim.damage.push_back({.target = fighter, .amount = 1'000'000, .cause = by_weapon(9, config::Weapon::Rifle)});
        idle_until(sim, sim.tick + 1);
    };
    ASSERT_EQ(sim.fighters[0].team, sim.fighters[1].team);
    hurt(0);
    EXPECT_TRUE(sim.fighters[0].fall);
    const auto lines = game::lines_for(sim, 1);
    EXPECT_TRUE(
        std::ranges::any_of(lines, [](const Line* line) { return line->text() == "Your partner is down — help: {}"; }));
    sim.events.clear();
    hurt(1);
    std::string order;
    for (const auto& event : sim.events) {
        if (const auto* died = std::get_if<Died>(&event)) order += fmt::format("{} died ", died->fighter);
        if (const auto* end = std::get_if<FallenDied>(&event)) order += fmt::format("{} fallen ", end->fighter);
    }
    EXPECT_EQ(order, "1 died 0 fallen 0 died ");
    EXPECT_EQ(sim.fighters[9].kills, 2);
}

// The last fighter is alone in the last lit room, on a Cube that five moves solve.
TEST(Course, SuddenDeathTakesEverybodyLeft) {
    std::uint64_t seed = 0;
    while (battle_royale_plan(*config::shared(), 2, seed).solve.size() != 5) ++seed;
    auto sim = match(GameMode::BattleRoyale, 2, seed);
    sim.undecided = true;
    idle_until(sim, 23699);
    EXPECT_TRUE(events<SuddenDeath>(sim).empty());
    auto& last = sim.fighters[0];
    last.in_play = true;
    last.health = last.full_health;
    idle_until(sim, 23700);
    EXPECT_EQ(events<SuddenDeath>(sim).size(), 1u);
    idle_until(sim, 24300);
    EXPECT_FALSE(last.in_play);
}

TEST(Course, TheDeadOfADeathmatchComeBack) {
    auto sim = match(GameMode::Deathmatch);
    idle_until(sim, 500);
    strike_down(sim, 7);
    strike_down(sim, 8);
    idle_until(sim, 679);
    EXPECT_FALSE(sim.fighters[7].in_play);
    idle_until(sim, 680);
    for (const int back : {7, 8}) {
        EXPECT_TRUE(sim.fighters[static_cast<std::size_t>(back)].is_standing());
        for (const auto& other : sim.fighters)
            EXPECT_TRUE(other.number == back || other.room != sim.fighters[static_cast<std::size_t>(back)].room);
    }
    for (int kill = 2; kill < 10; ++kill) {
        EXPECT_FALSE(sim.mode->decision);
        strike_down(sim, 9);
        idle_until(sim, sim.tick + 200);
    }
    const auto* results = idle_until(sim, 100000);
    ASSERT_TRUE(results);
    EXPECT_EQ(results->winner, 0);
    const auto lines = game::lines_for(sim, 0);
    EXPECT_TRUE(std::ranges::any_of(lines, [](const Line* line) { return line->text() == "You made 10 kills"; }));
}

}  // namespace

}  // namespace qv_sim::mode
