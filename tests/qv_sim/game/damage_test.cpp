#include "qv_sim/game/damage.hpp"

#include <gtest/gtest.h>

#include "qv_sim/game/laid.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {
namespace {

constexpr Cause shot = by_weapon(1, config::Weapon::Pistol);

Damage harm(std::int32_t amount, Cause cause = shot) { return {.target = 0, .amount = amount, .cause = cause}; }

TEST(Damage, IsHalvedWithHalvesAwayFromZero) {
    const std::tuple<std::int32_t, float, std::int32_t> cases[] = {
        {3, 0.5f, 2}, {-3, 0.5f, -2}, {2000, 1.25f, 2500}, {7, 1, 7}, {100, NAN, 0}, {2000000000, 2, 2147483647}};
    for (const auto& [amount, factor, result] : cases) EXPECT_EQ(scaled(amount, factor), result) << amount;
}

TEST(Damage, TellsWhoDidItAndCreditsEnemiesOnly) {
    struct Case {
        Cause cause;
        bool in_pairs;
        std::int32_t credit;
    };
    const Case cases[] = {{shot, false, 2000},
                          {shot, true, 0},
                          {by_grenade(0), false, 0},
                          {by_guardian(3), false, 0},
                          {by_nobody(CauseKind::lava), false, 0}};
    for (const auto& [cause, in_pairs, credit] : cases) {
        auto sim = sim::small_match(2);
        if (in_pairs) {
            sim.team_size = 2;
            sim.fighters[1].team = 0;
        }
        EXPECT_EQ(deal_damage(sim, harm(2000, cause)), 2000);
        EXPECT_EQ(sim.fighters[0].health, 8000);
        EXPECT_EQ(sim.fighters[1].damage_dealt, credit);
        EXPECT_EQ(sim.hits.size(), credit > 0 ? 1u : 0u);
        EXPECT_EQ(std::get<Damaged>(sim.events.back()).cause, cause);
    }
}

TEST(Damage, MeetsAStatueFirst) {
    const std::pair<Cause, std::int32_t> cases[] = {{shot, 1000}, {by_nobody(CauseKind::lava), 0}, {by_ram(1), 0}};
    for (const auto& [cause, dealt] : cases) {
        auto sim = sim::small_match(2);
        sim.laid->statues.push_back({.owner = 0, .harm_share = 0.5f});
        EXPECT_EQ(deal_damage(sim, harm(2000, cause)), dealt);
    }
}

TEST(Damage, AnOpenShieldTurnsItIntoHealthForStamina) {
    auto sim = sim::small_match(2);
    auto& fighter = sim.fighters[0];
    fighter.health = 5000;
    auto hit = harm(2000);
    hit.on_shield = true;
    sim.damage = {hit};
    sim::idle(sim, 1);
    EXPECT_EQ(fighter.health, 6000);
    EXPECT_EQ(fighter.stamina, (200u - 20u) * 60u);
}

TEST(Healing, HelpsOnlyTheStandingAndStopsAtFull) {
    struct Case {
        const char* what;
        void (*change)(Sim&);
        std::int32_t gained;
    };
    const Case cases[] = {
        {"hurt", [](Sim&) {}, 2000},
        {"nearly well", [](Sim& sim) { sim.fighters[0].health = 9900; }, 100},
        {"dead", [](Sim& sim) { sim.fighters[0].health = 0; }, 0},
        {"fallen", [](Sim& sim) { sim.fighters[0].fall = Fall{}; }, 0},
        {"unhealable", [](Sim& sim) { apply_effect(sim, 1, 0, EffectKind::unhealable, 0, 60); }, 0},
        {"sudden death",
         [](Sim& sim) {
             auto& plan = sim.mode->plan;
             plan.darkness = true;
             plan.final_at = plan.sudden_at = 0;
         },
         0},
    };
    for (const auto& [what, change, gained] : cases) {
        auto sim = sim::small_match(2);
        sim.fighters[0].health = 5000;
        change(sim);
        EXPECT_EQ(heal(sim, sim.fighters[0], 2000, HealSource::medkit), gained) << what;
        EXPECT_EQ(sim.events.size(), gained > 0 ? 1u : 0u) << what;
    }
}

TEST(Healing, ADrainTakesDownToItsFloorAndGivesItToItsSource) {
    auto sim = sim::small_match(2);
    sim.fighters[1].health = 5000;
    sim.laid->drains.push_back({.target = 0, .source = 1, .amount = 20000, .floor = 7000});
    sim::idle(sim, 1);
    EXPECT_EQ(sim.fighters[0].health, 7000);
    EXPECT_EQ(sim.fighters[1].health, 8000);
}

}  // namespace
}  // namespace qv_sim::game
