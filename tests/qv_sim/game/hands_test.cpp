#include "qv_sim/game/hands.hpp"

#include <gtest/gtest.h>

#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {
namespace {

using config::Weapon;
using enum HandState;

constexpr Command draw(Weapon weapon) {
    return {.weapon = static_cast<std::uint8_t>(static_cast<std::uint8_t>(weapon) + 1)};
}

Sim with_guns() {
    auto sim = sim::small_match(1);
    for (auto& gun : sim.fighters[0].guns) gun = Rounds{1, 4};
    return sim;
}

TEST(Hands, DrawWhatTheyMay) {
    struct Case {
        const char* what;
        void (*change)(Sim&);
        Command command;
        Weapon in_hand;
    };
    const auto nothing = [](Sim&) {};
    const Case cases[] = {
        {"the sword", nothing, draw(Weapon::Sword), Weapon::Sword},
        {"a gun", nothing, draw(Weapon::Railgun), Weapon::Railgun},
        {"nothing asked", nothing, {}, Weapon::Pistol},
        {"no such weapon", nothing, {.weapon = 7}, Weapon::Pistol},
        {"not carried", [](Sim& sim) { sim.fighters[0].guns[2].reset(); }, draw(Weapon::Shotgun), Weapon::Pistol},
        {"both hands on the horns", [](Sim& sim) { apply_effect(sim, 0, 0, EffectKind::charging, 0, 60); },
         draw(Weapon::Rifle), Weapon::Pistol},
        {"a live grenade", [](Sim& sim) { sim.fighters[0].hand.state = held; }, draw(Weapon::Sword), Weapon::Pistol},
    };
    for (const auto& [what, change, command, in_hand] : cases) {
        auto sim = with_guns();
        change(sim);
        act(sim, 0, command);
        EXPECT_EQ(sim.fighters[0].in_hand, in_hand) << what;
        EXPECT_EQ(sim::events_of<WeaponTaken>(sim).size(), in_hand == Weapon::Pistol ? 0u : 1u) << what;
    }
}

TEST(Hands, GunsCoolWhileTheyArePutAway) {
    auto sim = with_guns();
    auto& fighter = sim.fighters[0];
    fighter.in_hand = Weapon::Railgun;
    fighter.cooling[5] = 150;  // as after a shot in tick 0
    const auto ready_at = [&] {
        while (!weapon_ready(fighter)) idle(sim, 1);
        return sim.tick;
    };
    act(sim, 0, draw(Weapon::AutoRifle));
    EXPECT_EQ(ready_at(), 25u);
    idle(sim, 74);
    act(sim, 0, draw(Weapon::Railgun));
    EXPECT_EQ(ready_at(), 150u);
}

TEST(Hands, ReloadFromTheReserve) {
    struct Case {
        const char* what;
        Rounds before;
        bool asked;
        ShieldPhase shield;
        Weapon weapon;
        Rounds after;
    };
    using enum ShieldPhase;
    const Case cases[] = {
        {"asked for", {3, 12}, true, closed, Weapon::Pistol, {12, 3}},
        {"not asked for", {3, 12}, false, closed, Weapon::Pistol, {3, 12}},
        {"empty", {0, 5}, false, closed, Weapon::Pistol, {5, 0}},
        {"full", {12, 5}, true, closed, Weapon::Pistol, {12, 5}},
        {"no reserve", {0, 0}, true, closed, Weapon::Pistol, {0, 0}},
        {"one hand behind a shield", {0, 5}, true, open, Weapon::Pistol, {5, 0}},
        {"two hands behind a shield", {0, 5}, true, open, Weapon::Rifle, {0, 5}},
    };
    for (const auto& [what, before, asked, shield, weapon, after] : cases) {
        auto sim = with_guns();
        auto& fighter = sim.fighters[0];
        fighter.in_hand = weapon;
        fighter.shield.phase = shield;
        auto& rounds = *fighter.gun(weapon);
        rounds = before;
        act(sim, 0, {.reload = asked});
        idle(sim, static_cast<int>(firearm(sim, weapon).reload_time) - 1);
        EXPECT_EQ(rounds, before) << what;
        idle(sim, 1);
        EXPECT_EQ(rounds, after) << what;
        EXPECT_EQ(sim::events_of<Reloaded>(sim).size(), before == after ? 0u : 1u) << what;
    }
}

TEST(Hands, AShieldBreaksOffTheReloadOfALongGun) {
    auto sim = with_guns();
    auto& fighter = sim.fighters[0];
    fighter.in_hand = Weapon::Rifle;
    act(sim, 0, {.reload = true});
    EXPECT_GT(fighter.reload_left, 0u);
    fighter.shield.phase = ShieldPhase::opening;
    idle(sim, 1);
    EXPECT_EQ(fighter.reload_left, 0u);
}

TEST(Hands, AGrenadeTakesTheWeaponsPlace) {
    auto sim = with_guns();
    auto& fighter = sim.fighters[0];
    fighter.grenades = 2;
    const auto tick = [&](Command command, int ticks = 1) {
        act(sim, 0, command, ticks);
        return fighter.hand.state;
    };
    EXPECT_EQ(tick({.grenade = true}), lowering);  // tick 1
    EXPECT_EQ(tick({}, 29), lowering);
    EXPECT_EQ(tick({}), ready);                 // tick 31
    EXPECT_EQ(tick({.fire = true}), swinging);  // tick 32
    EXPECT_EQ(fighter.hand.blast_at, 332u);
    EXPECT_EQ(tick({.fire = true}, 17), swinging);
    EXPECT_EQ(tick({.fire = true}), held);
    EXPECT_FALSE(fighter.hand.let_go);

    use_up_grenade(sim, fighter);
    EXPECT_EQ(fighter.hand.state, ready);
    EXPECT_EQ(tick({.fire = true}, 60), ready) << "the trigger has to be released first";
    EXPECT_EQ(tick({}), ready);
    EXPECT_EQ(tick({.fire = true}), swinging);
    use_up_grenade(sim, fighter);
    EXPECT_EQ(fighter.hand.state, raising);
    EXPECT_EQ(tick({}, 29), raising);
    EXPECT_EQ(tick({.grenade = true}), weapon_up) << "none is left";
}

TEST(Hands, AnyWeaponPutsTheGrenadeAway) {
    auto sim = with_guns();
    auto& fighter = sim.fighters[0];
    fighter.grenades = 1;
    act(sim, 0, {.grenade = true});
    idle(sim, 10);
    act(sim, 0, draw(fighter.in_hand));
    EXPECT_EQ(fighter.hand.state, raising);
    EXPECT_EQ(fighter.switch_left, 0u);
    idle(sim, 11);
    EXPECT_EQ(fighter.hand.state, weapon_up);
}

TEST(Hands, FireWidensTheConeAndRestNarrowsIt) {
    auto sim = with_guns();
    auto& fighter = sim.fighters[0];
    fighter.in_hand = Weapon::AutoRifle;
    const auto cone = [&] { return shot_cone(sim, fighter, fighter.in_hand); };
    EXPECT_FLOAT_EQ(cone(), 1.6f);
    widen_cone(sim, fighter);
    EXPECT_FLOAT_EQ(cone(), 2.1f);
    for (int i = 0; i < 9; ++i) widen_cone(sim, fighter);
    EXPECT_FLOAT_EQ(cone(), 4.6f);
    idle(sim, 18);
    EXPECT_FLOAT_EQ(cone(), 3.1f);
    idle(sim, 18);
    EXPECT_FLOAT_EQ(cone(), 1.6f);
    fighter.motion.velocity = fighter.motion.facing * 3;
    EXPECT_FLOAT_EQ(cone(), 1.6f + 1.25f);
    fighter.crouched = true;
    EXPECT_FLOAT_EQ(cone(), (1.6f + 1.25f) * 0.8f);
    fighter.motion.grounded = false;
    EXPECT_FLOAT_EQ(cone(), (1.6f + 2.5f + 1) * 0.8f);
}

}  // namespace
}  // namespace qv_sim::game
