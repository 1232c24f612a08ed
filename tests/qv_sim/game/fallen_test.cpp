#include "qv_sim/game/fallen.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_sim/config/props.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/biome_match.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {
namespace {

constexpr std::int32_t mortal = 100000;

// Two pairs; the partners stand a metre apart.
Sim pairs() {
    auto sim = sim::small_match(4);
    sim.team_size = 2;
    sim.mode->kind = config::GameMode::BattleRoyale;
    for (auto& fighter : sim.fighters) {
        fighter.team = Team(fighter.number / 2);
        sim::stand(sim, fighter.number, Room(fighter.number / 2), {fighter.number % 2 == 0 ? 10.0f : 11.0f, 10});
    }
    return sim;
}

void hit(Sim& sim, FighterId target, std::int32_t amount = mortal, Cause cause = by_weapon(2, config::Weapon::Pistol)) {
    sim.damage.push_back({.target = target, .amount = amount, .cause = cause});
    sim::idle(sim, 1);
}

TEST(Fallen, APartnerRaisesThem) {
    auto sim = pairs();
    hit(sim, 0);
    auto& fighter = sim.fighters[0];
    ASSERT_TRUE(fighter.fall);
    EXPECT_EQ(fighter.health, 10000);
    EXPECT_TRUE(fighter.crouched);
    EXPECT_EQ(sim.fighters[2].kills, 0);

    sim::idle(sim, 200);
    sim::stand(sim, 1, 0, {15, 10});  // an interruption starts it again
    sim::idle(sim, 1);
    EXPECT_EQ(fighter.fall->raised_for, 0u);
    sim::stand(sim, 1, 0, {11, 10});
    sim::idle(sim, 299);
    EXPECT_TRUE(fighter.fall);
    sim::idle(sim, 1);
    ASSERT_FALSE(fighter.fall);
    EXPECT_EQ(fighter.health, 100);
    EXPECT_EQ(fighter.stamina, 4000u);
    const auto raised = sim::events_of<Raised>(sim);
    ASSERT_EQ(raised.size(), 1u);
    EXPECT_EQ(raised[0].raiser, 1);
}

// Otherwise it would bring them down again at once, with the little health that the raised have.
TEST(Fallen, AreFreedFromWhatHurtThem) {
    struct Case {
        const char* what;
        void (*hurt)(Sim&);
    };
    const Case cases[] = {
        {"radiation",
         [](Sim& sim) {
             sim.biomes->radiation.exposures[0].left = 600;
             apply_outburst(sim, {.end = 900, .target = 0, .hp_per_second = 7, .irradiates = true, .source = 2});
         }},
        {"a charged shot at somebody who lies",
         [](Sim& sim) {
             hit(sim, 0, 1);
             sim.biomes->radiation.exposures[2].shot = 7;
             irradiate_by_shot(sim, 7, 2, 0);
         }},
        {"roots",
         [](Sim& sim) {
             sim.fighters[2].race = config::Race::Plants;
             sim.fighters[2].ultimate.until = 900;
             apply_effect(sim, 2, 0, EffectKind::rooted, 0, 900);
         }},
        {"a tangle",
         [](Sim& sim) {
             lay(*sim.laid, Tangle{.members = {0, 1}, .end = 900, .owner = 2});
             sim.biomes->radiation.exposures[1].left = 900;
         }},
    };
    for (const auto& [what, hurt] : cases) {
        auto sim = pairs();
        sim.fighters[0].health = 1;
        hurt(sim);
        hit(sim, 0, 1);
        EXPECT_FALSE(has_effect(sim, 0, EffectKind::rooted)) << what;
        sim::idle(sim, 7200);
        EXPECT_EQ(events_of<Raised>(sim).size(), 1u) << what;
        EXPECT_EQ(events_of<Fell>(sim).size(), 1u) << what;
    }
}

TEST(Fallen, AreNoLongerHidden) {
    auto sim = sim::match_on(config::ZoneKind::Grass, 2, config::Biome::Forest, config::Race::Humans);
    sim.fighters[1].team = sim.fighters[0].team;
    sim.team_size = 2;
    sim.mode->kind = config::GameMode::BattleRoyale;
    sim::stand(sim, 0, 0, {10, 10});
    sim::stand(sim, 1, 0, {11, 10});
    sim::idle(sim, 2);
    ASSERT_TRUE(sim.fighters[0].concealed);
    hit(sim, 0, mortal, by_nobody(CauseKind::darkness));
    ASSERT_TRUE(sim.fighters[0].fall);
    EXPECT_FALSE(sim.fighters[0].concealed);
}

TEST(Fallen, CountForTheOneWhoFelledThem) {
    struct Case {
        const char* what;
        void (*end)(Sim&);
        FallenEnd how;
        std::uint16_t kills;
    };
    const Case cases[] = {
        {"finished by another", [](Sim& sim) { hit(sim, 0, mortal, by_grenade(3)); }, FallenEnd::finished, 1},
        {"never raised",
         [](Sim& sim) {
             sim::stand(sim, 1, 5, {10, 10});
             sim::idle(sim, 1800);
         },
         FallenEnd::term, 1},
        {"partner died", [](Sim& sim) { hit(sim, 1); }, FallenEnd::team_out, 2},
    };
    for (const auto& [what, end, how, kills] : cases) {
        auto sim = pairs();
        hit(sim, 0);
        end(sim);
        EXPECT_FALSE(sim.fighters[0].in_play) << what;
        EXPECT_EQ(sim.fighters[2].kills, kills) << what;
        const auto died =
            std::ranges::find_if(sim.events, [](const Event& event) { return std::get_if<FallenDied>(&event); });
        ASSERT_NE(died, sim.events.end()) << what;
        EXPECT_EQ(std::get<FallenDied>(*died).how, how) << what;
        EXPECT_EQ(std::get<FallenDied>(*died).cause.has_value(), how == FallenEnd::finished) << what;
        EXPECT_EQ(std::get<Died>(died[1]).fighter, 0) << what;
    }
}

TEST(Deaths, TheLastOfATeamTakesTheFallenAlong) {
    auto sim = pairs();
    hit(sim, 0);
    const auto before = sim.events.size();
    hit(sim, 1);
    const std::size_t dead = Event(Died{}).index(), let_go = Event(FallenDied{}).index();
    std::vector<std::size_t> kinds;
    for (std::size_t i = before; i < sim.events.size(); ++i)
        if (const auto kind = sim.events[i].index(); kind == dead || kind == let_go) kinds.push_back(kind);
    EXPECT_EQ(kinds, (std::vector{dead, let_go, dead}));
}

TEST(Deaths, CountOnceAndClearWhatAFighterDid) {
    auto sim = sim::small_match(3);
    auto& fighter = sim.fighters[0];
    fighter.hand.state = HandState::lowering;
    fighter.reload_left = 30;
    fighter.deaths = 65535;
    sim.damage.assign(3, {.target = 0, .amount = 6000, .cause = by_strike(1, config::Weapon::Pistol)});
    sim::idle(sim, 2);
    EXPECT_FALSE(fighter.in_play);
    EXPECT_EQ(fighter.died_at, 1u);
    EXPECT_EQ(fighter.deaths, 65535);
    EXPECT_EQ(fighter.reload_left, 0u);
    EXPECT_EQ(fighter.hand, GrenadeHand{});
    EXPECT_EQ(sim.fighters[1].kills, 1);
    EXPECT_EQ(sim.fighters[1].damage_dealt, 10000);
}

}  // namespace
}  // namespace qv_sim::game
