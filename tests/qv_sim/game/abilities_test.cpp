#include "qv_sim/game/abilities.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/ability_card.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::sim {
namespace {

using config::Ability;

constexpr std::uint32_t point = 60;  // of stamina, as a match counts it
constexpr std::uint32_t rest = 3;    // what a tick gives back

Sim match_with(Ability ability, std::size_t fighters = 2) {
    auto sim = small_match(fighters);
    sim.fighters[0].ability = ability;
    return sim;
}

void press(Sim& sim) { act(sim, 0, {.use_ability = true}); }

TEST(Bar, FillsWithTimeFasterNearEnemiesAndForAscetics) {
    struct Case {
        std::optional<Ability> ability;
        bool enemy = false;
        Tick full_at = 0;
    };
    for (const auto& [ability, enemy, full_at] :
         {Case{{}, false, 18000}, Case{{}, true, 6000}, Case{Ability::Ascetic, false, 12000}}) {
        auto sim = small_match(2);
        sim.fighters[0].ability = ability;
        if (enemy) stand(sim, 1, 0, {4, 4});
        idle(sim, static_cast<int>(full_at) - 1);
        EXPECT_TRUE(events_of<BarFull>(sim).empty());
        idle(sim, 1);
        EXPECT_EQ(sim.fighters[0].ultimate.charge, game::full_bar(sim));
        EXPECT_FALSE(events_of<BarFull>(sim).empty());
    }
}

TEST(Shield, OpensClosesAndNeedsStamina) {
    auto sim = match_with(Ability::Shield);
    auto& fighter = sim.fighters[0];
    press(sim);
    EXPECT_EQ(fighter.shield, (Shield{ShieldPhase::opening, 12}));
    idle(sim, 11);
    EXPECT_EQ(fighter.shield.phase, ShieldPhase::opening);
    idle(sim, 1);
    EXPECT_EQ(fighter.shield.phase, ShieldPhase::open);
    press(sim);
    press(sim);  // a closing shield ignores the key
    EXPECT_EQ(fighter.shield, (Shield{ShieldPhase::closing, 14}));
    idle(sim, 14);
    EXPECT_EQ(fighter.shield.phase, ShieldPhase::closed);
    fighter.stamina = sim.numbers->stamina->shield_to_raise - 10;
    press(sim);
    EXPECT_EQ(fighter.shield.phase, ShieldPhase::closed);
    EXPECT_EQ(events_of<ShieldOpening>(sim).size(), 1u);
    EXPECT_EQ(events_of<ShieldClosing>(sim).size(), 1u);
}

TEST(Aura, HealsTheTeamThatStandsCloseThenGoesOff) {
    auto sim = match_with(Ability::Heal, 4);
    sim.team_size = 2;
    sim.fighters[1].team = 0;
    stand(sim, 1, 0, {12.9f, 10});
    stand(sim, 2, 0, {9, 10});  // an enemy
    for (auto& fighter : sim.fighters) fighter.health = 9000;
    for (auto& fighter : sim.fighters) fighter.hurt_at = 1;  // so that nobody heals by itself meanwhile
    press(sim);
    idle(sim, 59);
    EXPECT_EQ(sim.fighters[0].health, 10000);
    EXPECT_EQ(sim.fighters[1].health, 10000);
    EXPECT_EQ(sim.fighters[2].health, 9000);
    EXPECT_TRUE(sim.fighters[0].held.on);
    idle(sim, 60);
    EXPECT_FALSE(sim.fighters[0].held.on);
    EXPECT_EQ(events_of<AuraOff>(sim).size(), 1u);
}

TEST(Scan, FindsFightersOfTheRoomsAroundForAWhile) {
    auto sim = match_with(Ability::Scan, 24);
    sim.fighters[5].in_play = false;
    press(sim);
    auto& held = sim.fighters[0].held;
    EXPECT_FALSE(held.found.has(0));
    EXPECT_FALSE(held.found.has(5));
    EXPECT_GT(held.found.size(), 4u);
    EXPECT_LT(held.found.size(), 22u);
    EXPECT_GE(sim.fighters[0].ultimate.charge, game::full_bar(sim) / 20);
    idle(sim, 298);
    press(sim);  // too early
    EXPECT_FALSE(held.found.empty());
    EXPECT_EQ(held.end, 301u);
    press(sim);
    EXPECT_EQ(held.end, 601u);
}

TEST(Ammo, GivesOneMagazineUpToTheLimit) {
    auto sim = match_with(Ability::Ammo);
    auto& gun = *sim.fighters[0].guns[0];
    const auto magazine = gun.loaded;
    press(sim);
    EXPECT_EQ(gun.reserve, magazine);
    EXPECT_EQ(sim.fighters[0].stamina, 100 * point + rest);
    sim.fighters[0].stamina = 200 * point;
    gun.reserve = 1000;
    press(sim);
    EXPECT_EQ(gun.reserve, 1000u);
    EXPECT_EQ(sim.fighters[0].stamina, 200 * point);
    EXPECT_EQ(events_of<AmmoGiven>(sim).size(), 1u);
}

TEST(Eraser, TakesThingsAndEndsWhatEnemiesDo) {
    auto sim = match_with(Ability::Eraser, 4);
    stand(sim, 1, 0, {15, 10});
    stand(sim, 2, 0, {5, 10});
    sim.fighters[1].ability = Ability::Shield;
    sim.fighters[1].shield.phase = ShieldPhase::open;
    sim.fighters[2].race = config::Race::Robots;
    sim.fighters[2].ultimate.charge = game::full_bar(sim);
    ASSERT_TRUE(game::start_ultimate(sim, 2));
    sim.items = {{.number = 7, .kind = config::ItemKind::Rifle, .point = sim.fighters[0].motion.position},
                 {.number = 8, .kind = config::ItemKind::Rifle, .point = sim.fighters[3].motion.position}};

    press(sim);
    EXPECT_EQ(sim.fighters[0].stamina, (200 - 50 + 20) * point + rest);
    ASSERT_EQ(sim.items.size(), 1u);
    EXPECT_EQ(sim.items[0].number, 8);
    idle(sim, 59);
    EXPECT_EQ(sim.fighters[1].shield.phase, ShieldPhase::closed);
    EXPECT_EQ(sim.fighters[2].ultimate.until, 0u);
    EXPECT_TRUE(sim.laid->turrets.empty());
    std::vector<ErasedThing> things;
    for (const auto& effect : events_of<AbilityEffect>(sim)) things.push_back(effect.thing);
    EXPECT_EQ(things, (std::vector{ErasedThing::item, ErasedThing::ability, ErasedThing::ultimate}));
    EXPECT_EQ(events_of<AbilityEffect>(sim)[0].number, 7u);
    EXPECT_EQ(sim.laid->rings.size(), 1u);
    press(sim);  // the 60th tick after the first press
    EXPECT_EQ(events_of<EraserPressed>(sim).size(), 2u);
}

TEST(Eraser, FreesTheHeldAndPaysForUltimatesAndGrenades) {
    auto sim = match_with(Ability::Eraser, 4);
    stand(sim, 1, 0, {14, 10});
    stand(sim, 2, 0, {6, 10});
    sim.fighters[1].race = config::Race::Plants;
    sim.fighters[2].race = config::Race::Cybers;
    for (const FighterId enemy : {FighterId{1}, FighterId{2}}) {
        sim.fighters[enemy].ultimate.charge = game::full_bar(sim);
        ASSERT_TRUE(game::start_ultimate(sim, enemy));
    }
    EXPECT_TRUE(game::has_effect(sim, 0, EffectKind::rooted));
    sim.lying = {{.number = 5, .owner = 1, .position = sim.fighters[0].motion.position, .blast_at = 1000}};

    press(sim);
    idle(sim, 59);
    EXPECT_FALSE(game::has_effect(sim, 0, EffectKind::rooted));
    EXPECT_NE(sim.fighters[1].ultimate.until, 0u) << "nothing ends roots";
    EXPECT_EQ(sim.fighters[2].ultimate.until, 0u);
    EXPECT_TRUE(sim.laid->helpers.empty());
    EXPECT_TRUE(sim.lying.empty());
    EXPECT_EQ(sim.fighters[0].stamina, (200 - 100 - 10) * point + 60 * rest);
}

TEST(Interruption, SoftOnesAreReportedHardOnesAreNot) {
    auto sim = match_with(Ability::Shield);
    auto& fighter = sim.fighters[0];
    fighter.shield.phase = ShieldPhase::open;
    game::interrupt_ability(sim, 0, game::Interruption::soft);
    game::interrupt_ability(sim, 0, game::Interruption::soft);
    EXPECT_EQ(fighter.shield, (Shield{ShieldPhase::closing, 15}));
    EXPECT_EQ(events_of<ShieldClosing>(sim).size(), 1u);
    game::interrupt_ability(sim, 0, game::Interruption::out_of_play);
    EXPECT_EQ(fighter.shield, Shield{});
    EXPECT_EQ(events_of<ShieldClosing>(sim).size(), 1u);
}

TEST(AbilityCard, ShowsTheNumbersOfTheConfiguration) {
    const auto& config = *small_match(1).config;
    EXPECT_EQ(game::ability_card(config, Ability::Scan).text,
              "Shows you the fighters in the rooms up to 2 away, through walls, for 5 s. 70 stamina at once.");
    EXPECT_EQ(game::ability_card(config, Ability::Eraser).text,
              "A black ring grows from you to 10 m in 1 s and erases items, thrown grenades and the abilities and "
              "ultimates of enemies. 50 stamina at once, 100 with an ultimate; +20 an item, -10 a grenade.");
    EXPECT_EQ(game::ability_card(config, Ability::WorldTwist).title, "World Twist");
}

}  // namespace
}  // namespace qv_sim::sim
