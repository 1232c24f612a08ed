#include "qv_sim/game/melee.hpp"

#include <gtest/gtest.h>
#include <vector>

#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/range.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_sim::game {
namespace {

using config::Weapon;

TEST(Blows, ReachAnArcInFront) {
    struct Case {
        float distance, degrees;
        bool hits;
    };
    const Case cases[] = {{2.19f, 0, true},  {2.21f, 0, false}, {1.5f, 49, true},
                          {1.5f, 51, false}, {1.5f, -49, true}, {1.5f, 180, false}};
    for (const auto& [distance, degrees, hits] : cases) {
        auto sim = sim::small_match(2);
        const auto [sin, cos] = geom::sin_cos_deg(degrees);
        stand(sim, 1, 0, {10 + distance * cos, 10 + distance * sin});
        swing_sword(sim, sim.fighters[0]);
        EXPECT_EQ(sim.damage.size(), hits ? 1u : 0u) << distance << " m at " << degrees;
        if (hits) {
            EXPECT_EQ(sim.damage[0].amount, 3300);
        }
    }
}

TEST(Blows, BringToTheKneesFromBehind) {
    struct Case {
        Weapon weapon;
        bool behind;
        int damage;
    };
    const Case cases[] = {{Weapon::Pistol, true, 2000},
                          {Weapon::Pistol, false, 2000},
                          {Weapon::Rifle, true, 3125},
                          {Weapon::Rifle, false, 2500}};
    for (const auto& [weapon, behind, damage] : cases) {
        auto sim = shooting_range({1.5f});
        take(sim, 0, weapon);
        idle(sim, 1);
        if (!behind) sim.fighters[1].motion.facing = -sim.fighters[1].motion.facing;
        strike_with_firearm(sim, sim.fighters[0]);
        ASSERT_EQ(sim.damage.size(), 1u);
        EXPECT_EQ(sim.damage[0].amount, damage);
        EXPECT_EQ(has_effect(sim, 1, EffectKind::on_knees), behind);
    }
}

TEST(Blows, LandAfterTheirWindup) {
    auto sim = shooting_range({1.5f});
    sim.fighters[1].motion.facing = -sim.fighters[1].motion.facing;
    const Tick start = sim.tick + 1;
    act(sim, 0, {.strike = true});
    while (events_of<StrikeLanded>(sim).empty()) act(sim, 0, {.fire = true});
    EXPECT_EQ(sim.tick, start + 15);
    EXPECT_EQ(sim.fighters[1].health, 8000);
    while (events_of<Shot>(sim).empty()) act(sim, 0, {.fire = true});
    EXPECT_EQ(sim.tick, start + 60);
}

// Whatever the hands do in between.
TEST(Blows, ComeOnceASecond) {
    struct Case {
        const char* what;
        std::vector<Command> presses;  // after each blow
    };
    const Case cases[] = {
        {"nothing", {}},
        {"a grenade and back", {{.grenade = true}, {.weapon = 2}}},
        {"the sword and back", {{.weapon = 1}, {.weapon = 2}}},
        {"a magazine", {{.reload = true}}},
        {"a shield", {{.use_ability = true}, {.use_ability = true}}},
    };
    for (const auto& [what, presses] : cases) {
        auto sim = shooting_range({1.5f});
        take(sim, 0, Weapon::Pistol, {3, 9});
        sim.fighters[0].grenades = 1;
        sim.fighters[0].ability = config::Ability::Shield;
        sim.fighters[1].full_health = sim.fighters[1].health = 100000;
        std::size_t landed = 0, next = presses.size();
        for (int tick = 0; tick < 600; ++tick) {
            act(sim, 0, next < presses.size() ? presses[next++] : Command{.strike = true});
            if (events_of<StrikeLanded>(sim).size() > landed) next = 0;
            landed = events_of<StrikeLanded>(sim).size();
        }
        EXPECT_LE(landed, 10u) << what;
        EXPECT_GE(landed, 9u) << what;
    }
}

// The pause after a blow still runs to its end.
TEST(Blows, AreInterruptedByOtherActions) {
    for (const bool grenade : {false, true}) {
        auto sim = shooting_range({1.5f});
        sim.fighters[0].grenades = 1;
        act(sim, 0, {.strike = true});
        const Tick start = sim.tick;
        act(sim, 0, grenade ? Command{.grenade = true} : Command{.weapon = 1});
        act(sim, 0, {.weapon = 2});
        while (events_of<Shot>(sim).empty()) act(sim, 0, {.fire = true});
        EXPECT_EQ(sim.tick, start + 60) << grenade;
        EXPECT_TRUE(events_of<StrikeLanded>(sim).empty()) << grenade;
    }
}

TEST(Blows, StopAtShields) {
    struct Case {
        FighterId holder;
        std::uint8_t teams;
        std::size_t told, damage;
    };
    // Fighter 1 stands in front of fighter 2; a team mate's shield stops a blow without an event.
    const Case cases[] = {{2, 1, 1, 1}, {1, 1, 1, 0}, {1, 2, 0, 0}};
    for (const auto& [holder, teams, stopped, damage] : cases) {
        auto sim = shooting_range({0.7f, 2.1f});
        sim.team_size = teams;
        if (teams == 2) sim.fighters[1].team = 0;
        sim.fighters[1].in_play = holder == 1;
        auto& shielded = sim.fighters[holder];
        shielded.shield = {ShieldPhase::open, 0};
        // Fighter 1 looks away from the striker, so that its shield covers fighter 2.
        if (holder == 2) shielded.motion.facing = -shielded.motion.facing;
        swing_sword(sim, sim.fighters[0]);
        std::erase_if(sim.damage, [](const Damage& entry) { return entry.target == 1; });
        EXPECT_EQ(events_of<ShieldStopped>(sim).size(), stopped);
        ASSERT_EQ(sim.damage.size(), damage);
        if (damage > 0) {
            EXPECT_TRUE(sim.damage[0].on_shield);
        }
    }
}

TEST(Blows, MeetTheRoundShieldOfAGuardian) {
    for (const auto phase : {ShieldPhase::closed, ShieldPhase::opening, ShieldPhase::open}) {
        auto sim = shooting_range({1.8f});
        sim.guardians->all.push_back({.number = 5, .motion = sim.fighters[1].motion, .shield = {phase, 0}});
        sim.fighters[1].in_play = false;
        swing_sword(sim, sim.fighters[0]);
        const bool stopped = phase == ShieldPhase::open;
        EXPECT_EQ(events_of<GuardianShieldHit>(sim).size(), stopped ? 1u : 0u);
        EXPECT_EQ(sim.guardians->wounds.size(), stopped ? 0u : 1u);
        EXPECT_EQ(sim.damage.size(), stopped ? 1u : 0u);  // thorns
    }
}

}  // namespace
}  // namespace qv_sim::game
