#include "qv_sim/game/ultimates.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/layer.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/small_match.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::sim {
namespace {

using config::Race;

// Fighter 0 has a full bar and stands in the middle of room 0. Fighters 1, 2 … are Humans in a row beside it, two
// metres apart, and the last one is in another room, on the other side of the Cube.
Sim match_of(Race race, std::size_t enemies = 1) {
    auto sim = small_match(enemies + 2);
    sim.fighters[0].race = race;
    sim.fighters[0].ultimate.charge = game::full_bar(sim);
    for (std::size_t i = 1; i <= enemies; ++i) stand(sim, FighterId(i), 0, {10 + 2 * static_cast<float>(i), 10});
    stand(sim, FighterId(enemies + 1), 20, {10, 10});
    return sim;
}

void start(Sim& sim) {
    act(sim, 0, {.ultimate = true});
    ASSERT_EQ(events_of<UltimateStarted>(sim).size(), 1u);
}

// The damage that ultimates did to a fighter.
std::int32_t harm_to(const Sim& sim, FighterId fighter) {
    std::int32_t harm = 0;
    for (const auto& damaged : events_of<Damaged>(sim))
        if (damaged.fighter == fighter && damaged.cause.kind == CauseKind::ultimate) harm += damaged.amount;
    return harm;
}

Vec3 aim_at(const Sim& sim, FighterId from, FighterId to) {
    const auto& fighter = sim.fighters[from];
    const Vec3 eye = fighter.motion.position + fighter.motion.up * sim.config->fighter.eye_height;
    return *geom::normalised(game::target_of(sim, sim.fighters[to]).middle() - eye);
}

TEST(Ultimate, StartsOnlyWithAFullBarAndEndsInItsTime) {
    auto sim = match_of(Race::Geodes);
    --sim.fighters[0].ultimate.charge;
    EXPECT_FALSE(game::start_ultimate(sim, 0));
    ++sim.fighters[0].ultimate.charge;
    start(sim);
    EXPECT_FALSE(game::start_ultimate(sim, 0));
    EXPECT_EQ(sim.fighters[0].ultimate, (Ultimate{0, 601}));
    EXPECT_TRUE(game::has_effect(sim, 0, EffectKind::reflects));
    idle(sim, 599);
    EXPECT_EQ(game::factors_of(sim, 0).harm, 0);
    idle(sim, 1);
    EXPECT_EQ(game::factors_of(sim, 0), Factors{});
    EXPECT_TRUE(events_of<UltimateEnded>(sim).empty());
}

TEST(Humans, MarkOneEnemyAfterAnother) {
    auto sim = match_of(Race::Humans, 2);
    start(sim);
    ASSERT_EQ(sim.laid->links.size(), 1u);
    EXPECT_EQ(sim.laid->links[0].target, 1);
    EXPECT_EQ(sim.laid->marks.size(), 2u);
    game::kill(sim, 1, {});
    idle(sim, 1);
    ASSERT_EQ(sim.laid->links.size(), 1u);
    EXPECT_EQ(sim.laid->links[0].target, 2);
    EXPECT_EQ(sim.laid->marks.at(0).seen, FighterSet{2});
    game::kill(sim, 2, {});
    idle(sim, 1);
    EXPECT_EQ(sim.laid->links.at(0).target, 3) << "wherever it is";
}

TEST(Mycelians, CopiesWanderShootAndBurst) {
    auto sim = match_of(Race::Mycelians);
    start(sim);
    ASSERT_EQ(sim.laid->helpers.size(), 6u);
    const auto before = sim.laid->helpers;
    idle(sim, 240);
    for (std::size_t i = 0; i < 6; ++i)
        EXPECT_GT(distance(sim.laid->helpers[i].motion.position, before[i].motion.position), 0.1f);
    EXPECT_GE(events_of<QueuedShot>(sim).size(), 6u);
    EXPECT_GT(sim.fighters[1].daze.until, sim.tick);

    auto& copy = sim.laid->helpers[0];
    game::hit_helper(sim, copy, by_weapon(0, config::Weapon::Pistol), 100, {});
    EXPECT_EQ(copy.health, 1);
    game::hit_helper(sim, copy, by_weapon(1, config::Weapon::Pistol), 100, {});
    idle(sim, 1);
    EXPECT_EQ(sim.laid->helpers.size(), 5u);
    idle(sim, 900);
    EXPECT_TRUE(sim.laid->helpers.empty());
    EXPECT_EQ(events_of<HelperGone>(sim).size(), 6u);
}

TEST(Selenites, HoldAndBurnThoseNearby) {
    auto sim = match_of(Race::Selenites, 2);
    sim.fighters[2].race = Race::Quantums;  // proof against light
    start(sim);
    idle(sim, 60);
    EXPECT_EQ(harm_to(sim, 1), 203);
    EXPECT_EQ(harm_to(sim, 2), 0);
    for (const FighterId held : {FighterId{1}, FighterId{2}}) {
        EXPECT_TRUE(game::has_effect(sim, held, EffectKind::rooted));
        EXPECT_TRUE(game::has_effect(sim, held, EffectKind::no_attack));
    }
    EXPECT_FALSE(game::has_effect(sim, 3, EffectKind::rooted));
}

TEST(Plants, RootsHoldOnAfterTheirPlant) {
    auto sim = match_of(Race::Plants, 2);
    start(sim);
    EXPECT_EQ(sim.laid->roots.at(0).points.size(), 3u);
    game::kill(sim, 0, {});
    EXPECT_TRUE(sim.laid->roots.empty());
    sim.fighters[2].race = Race::Geodes;
    sim.fighters[2].ultimate.until = 500;
    idle(sim, 1);
    EXPECT_FALSE(game::has_effect(sim, 2, EffectKind::rooted)) << "roots don't hold a shining Geode";
    idle(sim, 897);
    EXPECT_TRUE(game::has_effect(sim, 1, EffectKind::rooted));
    idle(sim, 100);
    EXPECT_FALSE(game::has_effect(sim, 1, EffectKind::rooted));
    EXPECT_EQ(harm_to(sim, 1), 4500);
}

TEST(Quantums, WhatHurtsOneHurtsAll) {
    auto sim = match_of(Race::Quantums, 3);
    start(sim);
    const auto own_cost = harm_to(sim, 0);
    sim.damage.push_back({.target = 2, .amount = 3000, .cause = by_weapon(1, config::Weapon::Rifle)});
    idle(sim, 1);
    for (const FighterId enemy : {FighterId{1}, FighterId{2}, FighterId{3}})
        EXPECT_EQ(sim.fighters[enemy].health, 7000);
    EXPECT_EQ(sim.fighters[4].health, 10000);
    EXPECT_NEAR(harm_to(sim, 0), own_cost + 1500, 2);

    sim.laid->tangles.push_back(sim.laid->tangles[0]);  // another Quantum links the same enemies
    sim.laid->tangles[1].owner = 4;
    sim.damage.push_back({.target = 2, .amount = 3000, .cause = by_weapon(1, config::Weapon::Rifle)});
    idle(sim, 1);
    for (const FighterId enemy : {FighterId{1}, FighterId{2}, FighterId{3}})
        EXPECT_EQ(sim.fighters[enemy].health, 4000);
}

TEST(Quantums, ThatEntangleEachOtherLoseTheSame) {
    auto sim = small_match(3);
    for (const FighterId quantum : {FighterId{0}, FighterId{1}}) {
        sim.fighters[quantum].race = Race::Quantums;
        FighterSet others{FighterId{2}};
        others.add(FighterId{1 - quantum});
        sim.laid->tangles.push_back({.members = others, .end = 600, .owner = quantum});
    }
    sim.damage.push_back({.target = 2, .amount = 3000, .cause = by_weapon(0, config::Weapon::Rifle)});
    idle(sim, 1);
    for (const auto& fighter : sim.fighters) EXPECT_EQ(fighter.health, 7000);
}

TEST(Cybers, AgentsStayCloseAndShootUntilTheyAreShot) {
    auto sim = match_of(Race::Cybers);
    sim.fighters[1].full_health = sim.fighters[1].health = 1000000;
    start(sim);
    ASSERT_EQ(sim.laid->helpers.size(), 3u);
    idle(sim, 120);
    EXPECT_EQ(harm_to(sim, 1), 3 * 1000) << "they fire in turn";
    for (const auto& agent : sim.laid->helpers)
        EXPECT_NEAR(distance(agent.motion.position, sim.fighters[0].motion.position), 2.5f, 0.2f);
    auto& agent = sim.laid->helpers[0];
    game::hit_helper(sim, agent, by_weapon(1, config::Weapon::Rifle), 4900, {});
    EXPECT_EQ(agent.health, 100);
    game::hit_helper(sim, agent, by_weapon(1, config::Weapon::Rifle), 4900, {});
    game::kill(sim, 0, {});
    idle(sim, 1);
    EXPECT_TRUE(sim.laid->helpers.empty());
}

TEST(Humans, BulletsTurnToTheMarked) {
    auto sim = match_of(Race::Humans);
    start(sim);
    const auto& motion = sim.fighters[0].motion;
    act(sim, 0, {.look = -cross(motion.facing, motion.up), .fire = true});
    idle(sim, 5);
    EXPECT_LT(sim.fighters[1].health, 10000);

    auto covered = match_of(Race::Humans, 0);  // the marked one is on the other side of the Cube
    start(covered);
    const Vec3 ahead = covered.fighters[0].motion.facing;
    act(covered, 0, {.look = ahead, .fire = true});
    const auto is_turned = [&](const Bullet& bullet) { return dot(bullet.direction, ahead) < 0.9f; };
    for (int tick = 0; tick < 20; ++tick, idle(covered, 1))
        EXPECT_TRUE(std::ranges::none_of(covered.bullets, is_turned));
}

TEST(Geodes, SendBulletsBack) {
    auto sim = match_of(Race::Geodes);
    start(sim);
    act(sim, 1, {.look = aim_at(sim, 1, 0), .fire = true});
    idle(sim, 5);
    EXPECT_EQ(sim.fighters[0].health, 10000);
    EXPECT_LT(sim.fighters[1].health, 10000);
}

TEST(Reptilians, AreHitAtTheirStatueAndReturnWithTheFirstShot) {
    auto sim = match_of(Race::Reptilians);
    sim.fighters[0].in_hand = config::Weapon::Rifle;
    *sim.fighters[0].gun(config::Weapon::Rifle) = Rounds{5, 0};
    start(sim);
    stand(sim, 0, 0, {4, 10});  // the spirit is elsewhere now
    EXPECT_TRUE(game::has_effect(sim, 0, EffectKind::unseen));
    const Vec3 here = game::target_of(sim, sim.fighters[0]).feet;
    EXPECT_GT(distance(here, sim.fighters[0].motion.position), 5);

    sim.damage.push_back({.target = 0, .amount = 4000, .cause = by_weapon(1, config::Weapon::Rifle)});
    sim.damage.push_back({.target = 0, .amount = 4000, .cause = by_nobody(CauseKind::lava)});
    idle(sim, 1);
    EXPECT_EQ(sim.fighters[0].health, 8000);

    act(sim, 0, {.look = aim_at(sim, 0, 1), .fire = true});
    EXPECT_EQ(events_of<UltimateEnded>(sim).size(), 1u);
    EXPECT_TRUE(sim.laid->statues.empty());
    idle(sim, 5);
    EXPECT_EQ(sim.fighters[1].health, 10000 - 6400);
}

TEST(Reptilians, ReturnWhenAGrenadeBurstsInTheirHands) {
    auto sim = match_of(Race::Reptilians);
    start(sim);
    sim.fighters[0].hand = {.state = HandState::held, .blast_at = sim.tick + 3};
    sim.grenades_due = sim.tick + 3;
    act(sim, 0, {.fire = true}, 2);
    EXPECT_TRUE(events_of<UltimateEnded>(sim).empty());
    act(sim, 0, {.fire = true});
    EXPECT_EQ(events_of<UltimateEnded>(sim).size(), 1u);
    EXPECT_TRUE(sim.fighters[0].exposed);
}

TEST(Robots, HitAnEnemyOnceASecond) {
    auto sim = match_of(Race::Robots);
    sim.fighters[1].full_health = sim.fighters[1].health = 100000;
    start(sim);
    idle(sim, 650);
    std::vector<Tick> at;
    EXPECT_EQ(events_of<QueuedShot>(sim).size(), 10u);
    EXPECT_EQ(harm_to(sim, 1), 10 * 2500);
    EXPECT_FALSE(game::has_effect(sim, 0, EffectKind::rooted));

    auto behind_wall = match_of(Race::Robots);
    stand(behind_wall, 0, 0, {2, 3});
    const Vec3 beyond = arena::floor_point(site(behind_wall), 0, {-2, 3});
    stand(behind_wall, 1, arena::room_under(site(behind_wall), beyond), {10, 10});
    behind_wall.fighters[1].motion.position = beyond;
    start(behind_wall);
    idle(behind_wall, 100);
    EXPECT_TRUE(events_of<QueuedShot>(behind_wall).empty());
}

TEST(Isotopes, BurstOut) {
    auto sim = match_of(Race::Isotopes);
    start(sim);
    idle(sim, 179);
    EXPECT_NEAR(harm_to(sim, 1), 2100, 20);
    EXPECT_GT(sim.biomes->radiation.exposures[1].left, 100u);
}

TEST(Helpers, FourTurnsBringThemBack) {
    auto sim = match_of(Race::Cybers);
    start(sim);
    const auto before = sim.laid->helpers;
    const qv_cube::Move move{.axis = 1, .layer = 0};
    TickContext tick;
    for (const bool there : {false, false, false, true}) {
        game::turn_layer_contents(sim, tick, move);
        EXPECT_EQ(sim.laid->helpers == before, there);
    }
}

TEST(Cult, DrinksFromItsEnemiesInTheDark) {
    auto sim = match_of(Race::Cult, 2);
    sim.fighters[0].health = 5000;
    sim.fighters[0].stamina = 0;
    start(sim);
    EXPECT_EQ(sim.fighters[0].health, 10000);
    EXPECT_NEAR(sim.fighters[1].health, 6500, 5);
    EXPECT_NEAR(sim.fighters[2].health, 8500, 5);
    EXPECT_EQ(sim.fighters[3].health, 10000);
    EXPECT_NEAR(sim.fighters[0].stamina, 8400, 10);
    idle(sim, 1);
    EXPECT_FLOAT_EQ(game::factors_of(sim, 0).shot_power, 1.1f);
    const auto before = harm_to(sim, 1);
    idle(sim, 60);
    EXPECT_EQ(harm_to(sim, 1) - before, 200);
}

TEST(Cult, DrainsNothingFromTheInvulnerable) {
    auto sim = match_of(Race::Cult, 2);
    sim.fighters[0].health = 6500;
    game::apply_effect(sim, 1, 1, EffectKind::harm, 0, 600);
    start(sim);
    EXPECT_EQ(sim.fighters[0].health, 10000);
    EXPECT_EQ(sim.fighters[1].health, 10000);
    EXPECT_NEAR(sim.fighters[2].health, 6500, 5);
}

TEST(Minotaurs, RunEnemiesDown) {
    auto sim = match_of(Race::Minotaurs, 2);
    stand(sim, 1, 0, {15, 10});
    stand(sim, 2, 0, {10, 18});
    start(sim);
    idle(sim, 60);  // it runs by itself
    EXPECT_EQ(harm_to(sim, 1), 1500);
    EXPECT_TRUE(game::has_effect(sim, 1, EffectKind::on_knees));
    EXPECT_EQ(harm_to(sim, 2), 0);
    EXPECT_EQ(events_of<Rammed>(sim).size(), 1u);
    EXPECT_EQ(sim.fighters[0].stamina, 12000u);
}

}  // namespace
}  // namespace qv_sim::sim
