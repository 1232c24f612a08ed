#include <array>
#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/range.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {
namespace {

constexpr Command run_on{.wish = {0, 1}};

float pace(const Fighter& fighter) { return length(fighter.motion.velocity); }

// How far the first fighter gets in a tick, once it has its pace.
float pace_with(Sim& sim, const Command& command) {
    act(sim, 0, command, 30);
    return pace(sim.fighters[0]);
}

// Twelve rooted fighters stand in one place, and another one between them and a wall.
TEST(Motion, ACrowdPushesNobodyThroughAWall) {
    auto sim = sim::small_match(13);
    stand(sim, 0, 0, {0.75f, 4});
    for (std::size_t i = 1; i < 13; ++i) {
        stand(sim, FighterId(i), 0, {0.8f, 4});
        apply_effect(sim, 0, FighterId(i), EffectKind::rooted, 0, 100);
    }
    act(sim, 0, {.wish = {0, 1}, .look = -sim.fighters[0].motion.facing}, 100);
    EXPECT_EQ(sim.fighters[0].room, 0);
}

// A fighter runs at a gap that is too narrow for it, pushed by another one or by a guardian.
TEST(Motion, NobodyGetsStuckBetweenTwoThings) {
    for (const bool by_guardian : {false, true}) {
        auto sim = sim::small_match(2);
        const arena::Arena& bare = *sim.arena;
        auto layouts = bare.layouts;
        for (const float v : {9.15f, 10.85f})
            layouts[0].pieces.push_back(
                {.prop = config::PropKind::Crate, .solid = {.center = {10, v, 1}, .half = {0.5f, 0.5f, 1}}});
        sim.arena = arena::make_arena(2, bare.config, bare.fighter, std::move(layouts), bare.grids);
        const auto here = site(sim);
        stand(sim, 0, 0, {9.2f, 10});
        if (by_guardian) {
            sim.guardians->all.push_back(make_guardian(sim, 1, arena::floor_point(here, 0, {8.7f, 10}), {}));
            sim.guardians->all[0].scripted = true;
        } else
            stand(sim, 1, 0, {8.2f, 10});

        const auto& [feet, velocity, up, facing, grounded, before] = sim.fighters[0].motion;
        const auto [radius, height] = bare.fighter;
        for (int tick = 0; tick < 200; ++tick) {
            sim.step(std::array{run_on, run_on});
            const Vec3 low = feet + up * radius, high = feet + up * (height - radius);
            EXPECT_FALSE(arena::nearest_obstacle(here, low, high, radius - 0.011f)) << tick;
        }
        sim.guardians->all.clear();
        stand(sim, 1, 1, {10, 10});
        act(sim, 0, {.wish = {0, -1}}, 60);
        EXPECT_LT(arena::room_coords(here, 0, feet).x, 8) << by_guardian;
    }
}

TEST(Motion, APaceForEveryState) {
    struct Case {
        const char* what;
        Command command;
        void (*change)(Sim&);
        float pace;
    };
    const auto nothing = [](Sim&) {};
    const Case cases[] = {
        {"runs", {.wish = {0, 1}}, nothing, 6},
        {"runs, pushed too far", {.wish = {0, 9}}, nothing, 6},
        {"runs back", {.wish = {0, -1}}, nothing, 4.8f},
        {"walks", {.wish = {0, 0.5f}}, nothing, 3},
        {"not quite a run", {.wish = {0, 0.75f}}, nothing, 3},
        {"crouched", {.wish = {0, 1}, .crouch = true}, nothing, 1.5f},
        {"nonsense", {.wish = {NAN, 1}, .look = {NAN, INFINITY, 0}}, nothing, 0},
        {"winded", {.wish = {0, 1}}, [](Sim& sim) { sim.fighters[0].winded = true, sim.fighters[0].stamina = 0; }, 3},
        {"rooted", {.wish = {0, 1}}, [](Sim& sim) { apply_effect(sim, 1, 0, EffectKind::rooted, 0, 60); }, 0},
        {"on its knees",
         {.wish = {0, 1}},
         [](Sim& sim) { apply_effect(sim, 1, 0, EffectKind::on_knees, 0, 60); },
         0.8f},
        {"rammed", {.wish = {0, 1}}, [](Sim& sim) { sim.biomes->labyrinth[0].knees_until = 60; }, 0.8f},
        {"charging on its knees",
         {},
         [](Sim& sim) {
             apply_effect(sim, 1, 0, EffectKind::on_knees, 0, 60);
             sim.laid->charges.push_back({.owner = 0, .heading = sim.fighters[0].motion.facing});
             sim.fighters[0].ultimate.until = qv_base::never;
         },
         0.8f},
        {"made slow", {.wish = {0, 1}}, [](Sim& sim) { apply_effect(sim, 1, 0, EffectKind::speed, 0.5f, 60); }, 3},
        {"made faster than anything",
         {.wish = {0, 1}},
         [](Sim& sim) {
             for (const FighterId source : std::initializer_list<FighterId>{0, 1})
                 apply_effect(sim, source, 0, EffectKind::speed, 3e38f, 12);
         },
         6},
        {"fallen", {.wish = {0, 1}}, [](Sim& sim) { sim.fighters[0].fall = Fall{.term_end = 999}; }, 1.5f},
    };
    for (const auto& [what, command, change, expected] : cases) {
        auto sim = sim::small_match(2);
        change(sim);
        EXPECT_NEAR(pace_with(sim, command), expected, 0.01f) << what;
    }
}

TEST(Motion, HeldAndStandingFightersAreNotPushed) {
    void (*const holds[])(Sim&) = {[](Sim& sim) { apply_effect(sim, 0, 1, EffectKind::rooted, 0, 600); },
                                   [](Sim& sim) { sim.fighters[1].conduct = Conduct::stands; }};
    for (const auto hold : holds) {
        auto sim = shooting_range({1.2f});
        hold(sim);
        const Vec3 place = sim.fighters[1].motion.position;
        act(sim, 0, run_on, 120);
        EXPECT_EQ(sim.fighters[1].motion.position, place);
        EXPECT_NEAR(distance(sim.fighters[0].motion.position, place), 0.8f, 0.05f);
    }
}

TEST(Motion, ARunEndsWithoutStamina) {
    auto sim = sim::small_match(1);
    auto& fighter = sim.fighters[0];
    int running = 0, walking = 0;
    for (Command command = run_on; !fighter.winded; ++running) {
        if (running % 60 == 0) command.look = -fighter.motion.facing;  // up and down the room
        act(sim, 0, command);
    }
    for (; fighter.winded; ++walking) act(sim, 0, run_on);
    EXPECT_EQ(running, 3000);
    EXPECT_EQ(walking, 160);
}

TEST(Motion, AShieldCostsStaminaUntilItCloses) {
    auto sim = sim::small_match(1);
    auto& fighter = sim.fighters[0];
    fighter.ability = config::Ability::Shield;
    act(sim, 0, {.use_ability = true});
    idle(sim, 598);
    EXPECT_EQ(fighter.shield.phase, ShieldPhase::open);
    idle(sim, 1);
    EXPECT_EQ(fighter.shield.phase, ShieldPhase::closing);
    EXPECT_TRUE(fighter.winded);
}

TEST(Motion, AChargeComesRoundToTheLook) {
    auto sim = sim::small_match(1);
    auto& fighter = sim.fighters[0];
    sim.laid->charges.push_back({.owner = 0, .heading = fighter.motion.facing});
    fighter.ultimate.until = qv_base::never;
    const Vec3 right = cross(fighter.motion.facing, fighter.motion.up);
    act(sim, 0, {.look = right, .crouch = true}, 15);
    EXPECT_NEAR(dot(sim.laid->charges[0].heading, right), std::sqrt(0.5f), 1e-3f);  // 45 degrees
    act(sim, 0, {.look = right}, 25);
    EXPECT_NEAR(dot(fighter.motion.velocity, right), 6, 0.01f);
    EXPECT_EQ(fighter.stamina, 12000u);
}

TEST(Motion, SelenitesWalkThroughSoftWalls) {
    struct Case {
        config::Biome biome;
        config::Race race;
        bool passes;
    };
    const Case cases[] = {{config::Biome::Regolith, config::Race::Selenites, true},
                          {config::Biome::Regolith, config::Race::Humans, false},
                          {config::Biome::Forest, config::Race::Selenites, false}};
    for (const auto& [biome, race, passes] : cases) {
        auto sim = sim::small_match(1, biome, race);
        sim::stand(sim, 0, 0, {1, 3});
        act(sim, 0, {.wish = {0, -0.5f}}, 60);
        EXPECT_EQ(sim.fighters[0].room != 0, passes);
        EXPECT_EQ(sim::events_of<WallPassed>(sim).size(), passes ? 1u : 0u);
    }
}

TEST(Motion, AJumpGoesOnBehindASoftWall) {
    auto sim = sim::small_match(1, config::Biome::Regolith, config::Race::Selenites);
    sim::stand(sim, 0, 0, {1, 3});
    while (sim::events_of<WallPassed>(sim).empty() && sim.tick < 100) act(sim, 0, {.wish = {0, -0.5}, .jump = true});
    ASSERT_EQ(sim::events_of<WallPassed>(sim).size(), 1u);
    EXPECT_GT(geom::height_at(sim.arena->shape, sim.fighters[0].motion.position), 0.2f);
}

TEST(Motion, AJumpClearsAMetreAndAFifth) {
    for (const Vec2 at : {Vec2{10, 10}, Vec2{0.8f, 5}}) {  // the second presses against a wall
        auto sim = sim::small_match(1);
        sim::stand(sim, 0, 0, at);
        auto& fighter = sim.fighters[0];
        act(sim, 0, {.wish = {0, -1}}, 30);
        const Vec3 floor = fighter.motion.position;
        float top = 0;
        for (int i = 0; i < 50; ++i) {
            act(sim, 0, {.wish = {0, -1}, .jump = i == 0});
            top = std::max(top, dot(fighter.motion.position - floor, fighter.motion.up));
        }
        EXPECT_NEAR(top, 1.2f, 0.02f);
        EXPECT_TRUE(fighter.motion.grounded);
    }
}

TEST(Motion, FurnitureLiftsNobodyOffTheFloor) {
    auto sim = *Sim::with_teams({.config = config::shared(), .seed = 1, .mode = config::GameMode::BattleRoyale});
    idle(sim, static_cast<int>(sim.mode->plan.scramble_end));
    int in_air = 0;
    for (int i = 0; i < 1200; ++i) {
        const float way = static_cast<float>(i / 60 % 7) - 3;
        sim.step(std::vector<Command>(sim.fighters.size(), {.wish = {way / 3, 1}}));
        for (const auto& fighter : sim.fighters) in_air += !fighter.motion.grounded;
    }
    EXPECT_LT(in_air, 10);
}

}  // namespace
}  // namespace qv_sim::game
