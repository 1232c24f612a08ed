#include "qv_sim/game/grenades.hpp"

#include <gtest/gtest.h>

#include "qv_sim/game/blast.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/range.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

TEST(Grenades, GoOffFiveSecondsAfterThePin) {
    auto sim = sim::small_match(1);
    sim.fighters[0].grenades = 2;
    act(sim, 0, {.grenade = true});
    const Tick start = sim.tick;
    const auto at = [&](Tick tick) { return start + tick; };
    while (sim.tick < at(30)) act(sim, 0, {});
    while (sim.tick < at(59)) act(sim, 0, {.fire = true});
    EXPECT_TRUE(events_of<GrenadeThrown>(sim).empty());
    act(sim, 0, {});
    ASSERT_EQ(events_of<GrenadeThrown>(sim).size(), 1u);
    EXPECT_EQ(sim.fighters[0].grenades, 1);
    EXPECT_EQ(sim.fighters[0].hand.state, HandState::ready);
    while (events_of<GrenadeExploded>(sim).empty() && sim.tick < at(400)) act(sim, 0, {});
    EXPECT_EQ(sim.tick, at(331));
    EXPECT_EQ(events_of<GrenadeRests>(sim).size(), 1u);
    EXPECT_TRUE(sim.lying.empty() && sim.flying.empty());
    EXPECT_EQ(sim.grenades_due, qv_base::never);
}

TEST(Grenades, GoOffInTheHandThatKeepsThem) {
    auto sim = sim::small_match(1);
    sim.fighters[0].grenades = 1;
    act(sim, 0, {.grenade = true});
    act(sim, 0, {}, 30);
    act(sim, 0, {.fire = true}, 299);
    EXPECT_EQ(sim.fighters[0].grenades, 1);
    act(sim, 0, {.fire = true}, 2);
    EXPECT_EQ(sim.fighters[0].grenades, 0);
    EXPECT_EQ(events_of<GrenadeExploded>(sim).size(), 1u);
    EXPECT_EQ(sim.fighters[0].health, 1400);
}

TEST(Grenades, HurtLessWithTheDistance) {
    struct Case {
        float distance;
        bool hot;
        int damage;
    };
    const Case cases[] = {
        {0, false, 10000}, {2.5f, false, 5000}, {2.5f, true, 6250}, {4.999f, false, 2}, {5, false, 0}};
    for (const auto& [distance, hot, damage] : cases) {
        auto sim = sim::small_match(1);
        const auto& motion = sim.fighters[0].motion;
        blast(sim, {target_of(sim, sim.fighters[0]).middle() - motion.facing * distance, 0, hot});
        ASSERT_EQ(sim.damage.size(), damage > 0 ? 1u : 0u) << distance;
        if (damage > 0) {
            EXPECT_NEAR(sim.damage[0].amount, damage, 1) << distance;
        }
    }
}

TEST(Grenades, ReachTheNextRoomThroughItsGateAlone) {
    for (const float along : {3.0f, 10.0f}) {
        auto sim = sim::small_match(1);
        stand(sim, 0, 0, {1.5f, along});
        const auto& motion = sim.fighters[0].motion;
        blast(sim, {arena::floor_point(site(sim), 0, {-1.5f, along}) + motion.up, 0, false});
        EXPECT_EQ(sim.damage.size(), along == 10 ? 1u : 0u) << along;
    }
}

TEST(Grenades, SpareThoseBehindAShield) {
    auto sim = shooting_range({3, 5});
    auto& holder = sim.fighters[1];
    holder.shield = {ShieldPhase::open, 0};
    holder.motion.facing = -holder.motion.facing;
    blast(sim, {sim.fighters[0].motion.position + holder.motion.up + sim.fighters[0].motion.facing, 0, false});
    EXPECT_EQ(events_of<ShieldStopped>(sim).size(), 1u);
    ASSERT_EQ(sim.damage.size(), 2u);  // the thrower's own, and one that the shield takes
    EXPECT_FALSE(sim.damage[0].on_shield);
    EXPECT_TRUE(sim.damage[1].on_shield);
}

TEST(Grenades, AreDroppedLiveByTheDying) {
    auto sim = sim::small_match(2);
    auto& fighter = sim.fighters[0];
    fighter.grenades = 2;
    fighter.hand = {.state = HandState::held, .blast_at = 100};
    deal_damage(sim, {.target = 0, .amount = 10000, .cause = by_weapon(1, config::Weapon::Pistol)});
    idle(sim, 1);
    ASSERT_EQ(sim.flying.size(), 1u);
    EXPECT_EQ(sim.flying[0].blast_at, 100u);
    EXPECT_EQ(sim.grenades_due, 100u);
    EXPECT_EQ(events_of<GrenadeDropped>(sim).size(), 1u);  // the other one
}

TEST(Grenades, FlyAsTheirPreviewShows) {
    auto sim = sim::small_match(1);
    auto& fighter = sim.fighters[0];
    fighter.grenades = 1;
    fighter.hand = {.state = HandState::held, .let_go = true, .blast_at = 300};
    const auto path = throw_preview(sim, fighter);
    ASSERT_TRUE(path.rest_normal.has_value());
    while (events_of<GrenadeRests>(sim).empty()) idle(sim, 1);
    EXPECT_EQ(events_of<GrenadeRests>(sim)[0].point, path.points.back());
    EXPECT_EQ(grenade_path(sim, {}, {}, 0).points.size(), 1u);
}

}  // namespace
}  // namespace qv_sim::game
