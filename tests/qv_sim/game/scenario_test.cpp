#include "qv_sim/game/scenario.hpp"

#include <gtest/gtest.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/mode/matches.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::game {

namespace {

using config::ItemKind;
using config::Weapon;

template <class Act>
std::string refusal(Act act) {
    try {
        act();
    } catch (const qv_base::InvariantBroken& broken) {
        return broken.what();
    }
    return {};
}

TEST(Scenario, FightersTakeWhatTheScriptGives) {
    Sim sim = match(config::GameMode::Single);
    const auto& fighter = sim.fighters[0];
    set_health(sim, 0, -5);
    EXPECT_EQ(fighter.health, 1);
    set_stamina(sim, 0, 0);
    EXPECT_TRUE(fighter.winded);
    set_stamina(sim, 0, 8 * 60 - 1);
    EXPECT_TRUE(fighter.winded);
    set_stamina(sim, 0, 1'000'000);
    EXPECT_FALSE(fighter.winded);
    put_fighter(sim, 0, {}, {0, 0, 1});
    EXPECT_EQ(fighter.room, qv_cube::room_at(sim.cube, qv_cube::Face::x_pos, {1, 1, 1}));

    Loadout loadout{.in_hand = Weapon::Rifle, .grenades = 3};
    EXPECT_EQ(refusal([&] { set_weapons(sim, 0, loadout); }), "Scenario::set_weapons: 3 grenades over the limit 2");
    loadout.grenades = 2;
    EXPECT_EQ(refusal([&] { set_weapons(sim, 0, loadout); }), "Scenario::set_weapons: Rifle in hand is not carried");
    loadout.guns[3] = Rounds{1000, 0};
    EXPECT_TRUE(refusal([&] { set_weapons(sim, 0, loadout); }).starts_with("Scenario::set_weapons: 1000 rounds in a"));
    EXPECT_NE(fighter.in_hand, Weapon::Rifle);
    loadout.guns[3] = Rounds{1, 1};
    set_weapons(sim, 0, loadout);
    EXPECT_EQ(fighter.in_hand, Weapon::Rifle);
}

TEST(Scenario, ThingsAndGuardiansArePutWhereTheScriptSays) {
    Sim sim = match(config::GameMode::Single);
    const Vec3 here = sim.fighters[0].motion.position;
    EXPECT_TRUE(refusal([&] { lay_item(sim, ItemKind::Pistol, 0, here); }).ends_with(", got 0"));
    lay_item(sim, ItemKind::Medkit, 7, here);
    EXPECT_EQ(sim.items.back().amount, 0u);
    throw_grenade(sim, 0, here, {0, 0, 1}, 20);
    const auto guardian = add_guardian(sim, here, {0, 0, 1});
    EXPECT_TRUE(refusal([&] { order_beam(sim, guardian, here); }).ends_with("does not stand still"));
    hold_guardian(sim, guardian, true);
    order_beam(sim, guardian, here);
    EXPECT_TRUE(refusal([&] { heal_guardian(sim, 9, 1); }).ends_with("no such guardian alive"));
    idle_until(sim, 30);
    EXPECT_EQ(events<GrenadeExploded>(sim).size(), 1u);
}

TEST(Scenario, ATurnComesNoSoonerThanItCan) {
    Sim sim = match(config::GameMode::BattleRoyale);
    idle_until(sim, 400);
    const auto past = order_turn(sim, 0, {0, 0, 1}, 400);
    ASSERT_FALSE(past);
    EXPECT_EQ(past.error().earliest, 401u);
    const auto busy = order_turn(sim, std::nullopt, {0, 0, 1}, 500);
    ASSERT_FALSE(busy);
    EXPECT_EQ(busy.error().earliest, 2100u);
    const auto by_hand = order_turn(sim, 0, {0, 0, 1}, 500);
    ASSERT_TRUE(by_hand);
    EXPECT_EQ(*by_hand, (Twist{{0, 0, 1}, 500, 500, 500, 680}));
    const auto before = sim.cube;
    idle_until(sim, 680);
    EXPECT_NE(sim.cube, before);
}

}  // namespace

}  // namespace qv_sim::game
