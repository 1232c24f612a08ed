#include "qv_sim/game/shots.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/range.hpp"
#include "qv_sim/game/rewind.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_sim::game {
namespace {

using config::Weapon;

constexpr Command fire{.fire = true};
constexpr float belly = 1.0f;

TEST(Shots, HurtLessFromAfarAndMoreInTheHead) {
    const auto sim = sim::small_match(1);
    const std::pair<ShotHit, int> cases[] = {
        {{.weapon = Weapon::Pistol, .flown = 20}, 2000},
        {{.weapon = Weapon::Pistol, .flown = 32.5f}, 1500},
        {{.weapon = Weapon::Pistol, .flown = 45}, 1000},
        {{.weapon = Weapon::Pistol, .flown = 199}, 1000},
        {{.weapon = Weapon::Rifle, .flown = 10, .head = true}, 5000},
        {{.weapon = Weapon::Rifle, .flown = 10, .hot = true, .head = true}, 6250},
        {{.weapon = Weapon::Rifle, .flown = 10, .bounced = true}, 2000},
        {{.weapon = Weapon::Rifle, .flown = 10, .power = 1.6f}, 6400},
        {{.weapon = Weapon::Sword, .flown = 1}, 0},
    };
    for (const auto& [hit, damage] : cases) EXPECT_EQ(shot_damage(sim, hit), damage) << hit.flown;
}

TEST(Shots, FindTheHeadAboveTheEyes) {
    struct Case {
        float height;
        bool crouched, fallen, head;
    };
    const Case cases[] = {{1.55f, false, false, true},
                          {1.49f, false, false, false},
                          {0.95f, true, false, true},
                          {0.85f, true, false, false},
                          {1.0f, true, true, false}};
    for (const auto& [height, crouched, fallen, head] : cases) {
        auto sim = sim::small_match(1);
        auto& fighter = sim.fighters[0];
        fighter.crouched = crouched;
        if (fallen) fighter.fall = Fall{};
        EXPECT_EQ(is_headshot(sim, 0, fighter.motion.position + fighter.motion.up * height), head) << height;
    }
}

TEST(Shots, MeetWhatTheShooterAimsAt) {
    struct Case {
        Weapon weapon;
        float distance;
        int damage, ticks;
    };
    // A pistol's bullet flies 1.5 m in a tick, a rifle's 3 m; a beam is there at once.
    const Case cases[] = {{Weapon::Pistol, 10, 2000, 7},
                          {Weapon::AutoRifle, 10, 2000, 4},
                          {Weapon::Shotgun, 3, 7200, 2},
                          {Weapon::Rifle, 10, 4000, 4},
                          {Weapon::Railgun, 10, 5500, 1}};
    for (const auto& [weapon, distance, damage, ticks] : cases) {
        auto sim = shooting_range({distance});
        take(sim, 0, weapon);
        aim(sim, 0, 1, belly);
        act(sim, 0, fire);
        idle(sim, ticks - 2);
        if (ticks > 1) {
            EXPECT_EQ(sim.fighters[1].health, 10000) << distance;
        }
        if (ticks > 1) idle(sim, 1);
        EXPECT_EQ(10000 - sim.fighters[1].health, damage) << static_cast<int>(weapon);
        EXPECT_EQ(events_of<Damaged>(sim).size(), 1u);  // pellets are one hit
        EXPECT_EQ(events_of<Shot>(sim).size(), 1u);
        EXPECT_EQ(sim.next_shot, 1u);
        EXPECT_TRUE(sim.bullets.empty());
    }
}

TEST(Shots, GoThroughNobodyButBeamsDo) {
    for (const auto& [weapon, second] : {std::pair{Weapon::Rifle, 10000}, {Weapon::Railgun, 4500}}) {
        auto sim = shooting_range({5, 8});
        take(sim, 0, weapon);
        aim(sim, 0, 2, belly);
        act(sim, 0, fire);
        idle(sim, 5);
        EXPECT_LT(sim.fighters[1].health, 10000);
        EXPECT_EQ(sim.fighters[2].health, second);
    }
}

TEST(Shots, StopAtAnOpenShield) {
    struct Case {
        Weapon weapon;
        bool from_behind;
        std::size_t stopped;
        int health;  // of the holder; the shield gives a little
    };
    const Case cases[] = {{Weapon::Pistol, false, 1, 8000},
                          {Weapon::Railgun, false, 1, 9750},
                          {Weapon::Pistol, true, 0, 5000},
                          {Weapon::Railgun, true, 1, 1500}};
    for (const auto& [weapon, from_behind, stopped, health] : cases) {
        auto sim = shooting_range({6, 9});
        take(sim, 0, weapon);
        auto& holder = sim.fighters[1];
        holder.shield = {ShieldPhase::open, 0};
        if (!from_behind) holder.motion.facing = -holder.motion.facing;
        holder.health = 7000;
        aim(sim, 0, 1, belly);
        act(sim, 0, fire);
        idle(sim, 6);
        EXPECT_EQ(events_of<ShieldStopped>(sim).size(), stopped);
        EXPECT_EQ(sim.fighters[1].health, health);
        EXPECT_EQ(sim.fighters[2].health, 10000);
    }
}

TEST(Shots, SpareAlliesAndEndAtThem) {
    auto sim = shooting_range({5, 8});
    sim.team_size = 2;
    sim.fighters[1].team = 0;
    take(sim, 0, Weapon::Rifle);
    aim(sim, 0, 2, belly);
    act(sim, 0, fire);
    idle(sim, 5);
    EXPECT_EQ(events_of<Damaged>(sim).size(), 0u);
    ASSERT_EQ(events_of<BulletEnd>(sim).size(), 1u);
    EXPECT_EQ(events_of<BulletEnd>(sim)[0].struck, (Struck{StruckKind::fighter, 1}));
}

TEST(Shots, AreSentBackByThoseWhoReflect) {
    for (const auto& [weapon, damage] : {std::pair{Weapon::Rifle, 4000}, {Weapon::Railgun, 5500}}) {
        auto sim = shooting_range({6});
        apply_effect(sim, 1, 1, EffectKind::reflects, 0, 600);
        take(sim, 0, weapon);
        aim(sim, 0, 1, 1.4f);
        act(sim, 0, fire);
        idle(sim, 8);
        EXPECT_EQ(sim.fighters[1].health, 10000);
        ASSERT_EQ(events_of<Damaged>(sim).size(), 1u);
        EXPECT_EQ(events_of<Damaged>(sim)[0].cause.fighter, 1);
        EXPECT_FALSE(events_of<Damaged>(sim)[0].head);
        EXPECT_GE(10000 - sim.fighters[0].health, damage);
    }
}

TEST(Shots, BreakACrystalSkinOnceInAWhile) {
    auto sim = shooting_range({6}, config::Biome::CrystalCanyon, config::Race::Geodes);
    const auto shoot = [&] {
        const auto before = sim.fighters[1].health;
        take(sim, 0, Weapon::Shotgun);
        sim.fighters[0].cooling = {};
        aim(sim, 0, 1, belly);
        act(sim, 0, fire);
        idle(sim, 5);
        return before - sim.fighters[1].health;
    };
    const auto softened = shoot();
    const auto full = shoot();
    EXPECT_GT(softened, 0);
    EXPECT_NEAR(softened * 2, full, 1800);
    EXPECT_EQ(events_of<SkinSpent>(sim).size(), 1u);
    sim.fighters[1].health = 10000;
    idle(sim, 180);
    shoot();
    EXPECT_EQ(events_of<SkinSpent>(sim).size(), 2u);
}

// A crystal wall stands across the room.
TEST(Shots, BounceOffCrystalsAndHitHalfAsHard) {
    auto sim = shooting_range({2}, config::Biome::CrystalCanyon);
    auto layouts = sim.arena->layouts;
    layouts[0].pieces = {
        {.solid = {.center = {14, 10, 2}, .half = {0.5f, 6, 2}}, .material = arena::Material::Crystal}};
    sim.arena = arena::make_arena(2, sim.config->arena, sim.arena->fighter, layouts, sim.arena->grids);
    stand(sim, 0, 0, {4, 6});
    stand(sim, 1, 0, {4, 14});
    const auto& target = sim.fighters[1].motion;
    const Vec3 mirrored = target.position + target.facing * 19 + target.up * belly;
    auto& facing = sim.fighters[0].motion.facing;
    facing = geom::normalised(mirrored - eyes(sim, sim.fighters[0])).value();
    for (const auto& [weapon, health] : {std::pair{Weapon::Rifle, 8000}, {Weapon::Railgun, 8000 - 2750}}) {
        take(sim, 0, weapon);
        act(sim, 0, fire);
        idle(sim, 10);
        EXPECT_EQ(sim.fighters[1].health, health);
    }
    EXPECT_EQ(events_of<Ricochet>(sim).size(), 1u);
    EXPECT_EQ(events_of<Beam>(sim).at(0).bounced, 1u);
}

TEST(Shots, IrradiateOnceWhenCharged) {
    auto sim = shooting_range({3});
    take(sim, 0, Weapon::Shotgun);
    aim(sim, 0, 1, belly);
    sim.biomes->radiation.exposures[0].charged = true;
    act(sim, 0, fire);
    idle(sim, 3);
    EXPECT_EQ(events_of<ChargedShot>(sim).size(), 1u);
    EXPECT_EQ(events_of<Irradiated>(sim).size(), 1u);
    EXPECT_FALSE(sim.biomes->radiation.exposures[0].charged);
}

TEST(Shots, TurnOnceToALinkedTarget) {
    auto sim = shooting_range({10});
    stand(sim, 1, 0, {12, 16});
    sim.laid->links.push_back({.owner = 0, .target = 1, .gap = 4, .end = 600});
    take(sim, 0, Weapon::Rifle);
    act(sim, 0, fire);
    idle(sim, 5);
    EXPECT_EQ(sim.fighters[1].health, 6000);
}

TEST(Attacks, AreJudgedByWhatTheirFighterSaw) {
    struct Case {
        Weapon weapon;
        std::uint8_t lag;
        bool hits;
    };
    const Case cases[] = {{Weapon::Sword, 8, true},    {Weapon::Sword, 0, false}, {Weapon::Rifle, 8, true},
                          {Weapon::Rifle, 0, false},   {Weapon::Rifle, 3, false}, {Weapon::Railgun, 8, true},
                          {Weapon::Railgun, 3, false}, {Weapon::Pistol, 8, true}};
    for (const auto& [weapon, lag, hits] : cases) {
        auto sim = shooting_range({2});
        set_rewind_depth(sim, 12);
        take(sim, 0, weapon);
        aim(sim, 0, 1, belly);
        idle(sim, 12);
        stand(sim, 1, 0, {4, 15});
        idle(sim, 5);
        sim.fighters[0].lag = lag;
        act(sim, 0, fire);
        idle(sim, 10);
        EXPECT_EQ(sim.fighters[1].health < 10000, hits) << static_cast<int>(weapon) << " after " << int{lag};
        EXPECT_NEAR(distance(sim.fighters[1].motion.position, sim.fighters[0].motion.position), std::sqrt(29.0f), 0.1f);
    }
}

// A replica shows at once what its own fighter does, and hurts nobody.
TEST(Attacks, OfAReplicaAreForShow) {
    for (const auto weapon : {Weapon::Sword, Weapon::Pistol, Weapon::Railgun}) {
        auto sim = shooting_range({2});
        take(sim, 0, weapon);
        aim(sim, 0, 1, belly);
        sim.step_replica(0, fire);
        EXPECT_EQ(sim.bullets.size(), weapon == Weapon::Pistol ? 1u : 0u);
        for (int i = 0; i < 10; ++i) sim.step_replica(0, {});
        EXPECT_EQ(events_of<Shot>(sim).size() + events_of<Swing>(sim).size(), 1u);
        EXPECT_TRUE(events_of<BulletEnd>(sim).empty() && events_of<Damaged>(sim).empty() && sim.bullets.empty());
        EXPECT_EQ(sim.next_shot, 0u);
    }
}

TEST(Shots, EndAfterTwoHundredMetres) {
    auto sim = sim::small_match(1);
    const Vec3 up = sim.fighters[0].motion.up;
    sim.bullets.push_back({.shooter = 0, .weapon = Weapon::Rifle, .position = up * 100, .direction = up, .speed = 180});
    idle(sim, 66);
    EXPECT_EQ(sim.bullets.size(), 1u);
    idle(sim, 1);
    ASSERT_EQ(events_of<BulletEnd>(sim).size(), 1u);
    EXPECT_EQ(events_of<BulletEnd>(sim)[0].struck, Struck{});
    EXPECT_TRUE(sim.bullets.empty());
}

TEST(Traces, MeetBodiesByTheirWidth) {
    for (const auto& [off, meets] : {std::pair{0.39f, true}, {0.41f, false}, {-0.39f, true}, {-0.41f, false}}) {
        const auto sim = shooting_range({8});
        const auto& shooter = sim.fighters[0];
        const Vec3 side = cross(shooter.motion.facing, shooter.motion.up);
        const Vec3 from = eyes(sim, shooter) - shooter.motion.up * 0.6f + side * off;
        const auto hit = trace(sim, arena::For::Shot, from, shooter.motion.facing, 9, {.shooter = 0});
        EXPECT_EQ(hit.struck.kind == StruckKind::fighter, meets) << off;
        EXPECT_EQ(trace(sim, arena::For::Shot, from, shooter.motion.facing, 7, {.shooter = 0}).struck, Struck{});
    }
}

TEST(Traces, MeetAStatueInPlaceOfItsFighter) {
    auto sim = shooting_range({8});
    sim.laid->statues.push_back({.owner = 1, .room = 0, .place = {6, 10, 0}});
    const auto& shooter = sim.fighters[0];
    const auto ahead = trace(sim, arena::For::Shot, eyes(sim, shooter), shooter.motion.facing, 20, {.shooter = 0});
    EXPECT_EQ(ahead.struck, (Struck{StruckKind::fighter, 1}));
    EXPECT_NEAR(ahead.distance, 4 - 0.4f, 0.1f);
    sim.laid->statues[0].place.y = 15;
    EXPECT_NE(trace(sim, arena::For::Shot, eyes(sim, shooter), shooter.motion.facing, 20, {.shooter = 0}).struck.kind,
              StruckKind::fighter);
}

TEST(Traces, PassTheHelpersOfTheShooter) {
    auto sim = shooting_range({8});
    const auto& shooter = sim.fighters[0];
    auto motion = shooter.motion;
    motion.position += motion.facing * 3;
    for (const FighterId owner : {FighterId{0}, FighterId{1}}) {
        sim.laid->helpers = {{.number = 7, .owner = owner, .motion = motion}};
        const auto met = trace(sim, arena::For::Shot, eyes(sim, shooter), motion.facing, 20, {.shooter = 0}).struck;
        EXPECT_EQ(met, owner == 0 ? (Struck{StruckKind::fighter, 1}) : (Struck{StruckKind::helper, 7}));
    }
}

TEST(Traces, MeetTheRoundShieldOfAGuardianFromOutside) {
    auto sim = sim::small_match(1);
    auto& motion = sim.fighters[0].motion;
    sim.guardians->all.push_back({.number = 3, .motion = motion, .shield = {ShieldPhase::open, 0}});
    stand(sim, 0, 0, {2, 2});
    const auto& guardian = sim.guardians->all[0].motion;
    const Vec3 belt = guardian.position + guardian.up;
    const auto from = [&](float distance, bool shields) {
        return trace(sim, arena::For::Shot, belt - guardian.facing * distance, guardian.facing, 5,
                     {.guardian_shields = shields});
    };
    EXPECT_EQ(from(3, true).struck, (Struck{StruckKind::guardian_shield, 3}));
    EXPECT_FLOAT_EQ(from(3, true).distance, 3 - 0.85f);
    EXPECT_EQ(from(3, false).struck, (Struck{StruckKind::guardian, 3}));
    EXPECT_EQ(from(0.8f, true).struck, (Struck{StruckKind::guardian, 3}));
}

}  // namespace
}  // namespace qv_sim::game
