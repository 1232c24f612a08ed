#include <algorithm>
#include <gtest/gtest.h>
#include <utility>

#include "qv_show/fighters/body/blows.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_show/fighters/eyes/arms.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {
namespace {

using qv_sim::config::Weapon;

struct Moving : testing::Test {
    Sim sim;
    TapeFrame frame;
    Eye eye;
    Quality quality;
    Fighter fighter;
    engine::asset::Model model;

    void SetUp() override {
        sim.config = qv_sim::config::shared();
        frame.tick = 600;
        fighter.in_play = true;
        fighter.health = 100;
        fighter.in_hand = Weapon::Rifle;
        fighter.motion = {.up = {0, 1, 0}, .facing = {0, 0, 1}, .grounded = true};
        for (std::size_t i = 0; i < clip_count; ++i)
            model.clips.push_back({.name = std::string(name_of(static_cast<Clip>(i))), .duration = 1});
    }
    // The clips that move one half, the largest share first.
    std::vector<engine::scene::Playing> played(BodyHalf half) {
        const Scene scene{
            .sim = sim, .frame = frame, .player = 0, .viewed = 0, .eye = eye, .quality = quality, .eased = false};
        Gait gait;
        std::vector<engine::scene::Playing> playing;
        animate(gait, scene, fighter, model, playing);
        std::erase_if(playing, [&](const auto& one) { return (one.groups & static_cast<std::uint32_t>(half)) == 0; });
        std::ranges::sort(playing, std::greater(), &engine::scene::Playing::weight);
        return playing;
    }
    std::vector<std::string> seen(BodyHalf half) {
        std::vector<std::string> names;
        for (const auto& one : played(half)) names.push_back(model.clips[one.clip].name);
        return names;
    }
};

using Names = std::vector<std::string>;

TEST_F(Moving, LegsFollowTheWayAndArmsTheWeapon) {
    EXPECT_EQ(seen(BodyHalf::legs), Names{"Idle"});
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Aim_Rifle"});
    fighter.motion.velocity = {0, 0, 6};
    EXPECT_EQ(seen(BodyHalf::legs), Names{"Run_F"});
    fighter.motion.velocity = {-5, 0, 2};  // its right hand is at -x
    EXPECT_EQ(seen(BodyHalf::legs), (Names{"Strafe_R", "Run_F"}));
    fighter.motion.velocity = {0, 0, -2.4f};
    EXPECT_EQ(seen(BodyHalf::legs), Names{"Walk_B"});
    fighter.crouched = true;
    fighter.in_hand = Weapon::Pistol;
    fighter.reload_left = 30;
    EXPECT_EQ(seen(BodyHalf::legs), Names{"Crouch_Walk"});
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Reload"});
    fighter.health = 0;
    EXPECT_EQ(seen(BodyHalf::legs), Names{"Death"});
}

TEST_F(Moving, ASidewaysReversalGoesOnFromWhereTheFeetAre) {
    const Scene scene{
        .sim = sim, .frame = frame, .player = 0, .viewed = 0, .eye = eye, .quality = quality, .seconds = 1 / 60.0f};
    Gait gait{.phase = 0.1f};
    std::vector<engine::scene::Playing> playing;
    const auto time_of = [&](Clip clip) {
        return std::ranges::find(playing, static_cast<std::uint32_t>(clip), &engine::scene::Playing::clip)->time;
    };
    fighter.motion.velocity = {-6, 0, 0};
    animate(gait, scene, fighter, model, playing);
    const float right = time_of(Clip::strafe_right);
    fighter.motion.velocity = {6, 0, 0};
    animate(gait, scene, fighter, model, playing);
    EXPECT_NEAR(time_of(Clip::strafe_right), right, 0.03f);
    EXPECT_NEAR(time_of(Clip::strafe_left), 0.24f - right, 0.03f);
}

TEST_F(Moving, ArmsKeepPaceWithTheMatch) {
    const auto& weapons = sim.config->weapons;
    const auto& blow = weapons.strike.two_handed;
    fighter.strike_left = static_cast<std::uint8_t>(blow.interval - blow.windup);  // it lands now
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Strike_Rifle"});
    EXPECT_FLOAT_EQ(played(BodyHalf::trunk)[0].time, static_cast<float>(blow.windup.count) / 60);
    fighter.strike_left = 0;
    for (const Weapon weapon : {Weapon::Pistol, Weapon::Railgun}) {
        fighter.in_hand = weapon;
        fighter.reload_left = weapons.firearms.at(weapon).reload_time.count / 2;
        EXPECT_NEAR(played(BodyHalf::trunk)[0].time, 0.5f, 0.01f);
    }
    fighter.health = 0;
    fighter.died_at = 300;  // and does not rise again
    const auto dead = played(BodyHalf::legs)[0];
    EXPECT_EQ(dead.time, 1);
    EXPECT_FALSE(dead.repeat);
}

TEST(Blows, ThrowABodyAwayFromWhereTheyCameAndLetGo) {
    const Body body{.up = {0, 1, 0}, .facing = {0, 0, -1}};
    const Blow from_the_left{.at = 100, .way = {1, 0, 0}, .lean = 0.3f};
    const Lean thrown = lean_of(from_the_left, body, 102);
    EXPECT_GT(thrown.right, 0.2f);
    EXPECT_FLOAT_EQ(thrown.ahead, 0);
    EXPECT_LT(lean_of({.at = 100, .way = {0, 0, 1}, .lean = 0.3f}, body, 102).ahead, -0.2f);
    EXPECT_EQ(lean_of(from_the_left, body, 130), Lean{});
}

TEST_F(Moving, HandsStayDownUntilTheMouseWheelStops) {
    const Scene scene{
        .sim = sim, .frame = frame, .player = 0, .viewed = 0, .eye = eye, .quality = quality, .seconds = 1 / 60.0f};
    const auto whole = static_cast<std::uint8_t>(sim.config->weapons.switch_time.count);
    Held held{.thing = kits::Item::rifle};
    float before = 0;
    for (const Weapon next : {Weapon::Pistol, Weapon::Shotgun, Weapon::Sword})
        for (int tick = 1; tick <= 5; ++tick) {
            Fighter as = fighter;
            as.in_hand = next;
            as.switch_left = static_cast<std::uint8_t>(whole - tick);
            lower_old_weapon(scene, held, as);
            EXPECT_EQ(as.in_hand, Weapon::Rifle);
            EXPECT_GE(held.down, before);
            before = held.down;
        }
    EXPECT_EQ(before, 1);
    lower_old_weapon(scene, held, fighter);
    EXPECT_EQ(held.down, 0);
}

TEST_F(Moving, AGrenadeTakesThePlaceOfAWeaponWhileTheHandsAreDown) {
    const Scene scene{
        .sim = sim, .frame = frame, .player = 0, .viewed = 0, .eye = eye, .quality = quality, .seconds = 1 / 60.0f};
    Held held{.thing = kits::Item::rifle};
    HandState shown = HandState::weapon_up;
    for (Tick tick = 0; tick < sim.config->weapons.grenade.lower_time.count; ++tick) {
        Fighter as = fighter;
        as.hand.state = HandState::lowering;
        const float before = held.down;
        lower_old_weapon(scene, held, as);
        EXPECT_NEAR(held.down, before, 0.15f);
        if (std::exchange(shown, as.hand.state) != as.hand.state) EXPECT_GT(held.down, 0.9f);
    }
    EXPECT_EQ(shown, HandState::ready);
    EXPECT_LT(held.down, 0.01f);
}

TEST_F(Moving, AGrenadeIsHeldUpSwungAndThrown) {
    const auto& config = sim.config->weapons.grenade;
    fighter.hand = {.state = HandState::ready};
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Aim_Pistol"});
    fighter.hand = {.state = HandState::swinging};
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Melee"});
    fighter.hand = {.state = HandState::raising};
    fighter.throw_pause = static_cast<std::uint8_t>(config.throw_interval.count - 5);
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Melee"});
    fighter.throw_pause -= 30;
    EXPECT_EQ(seen(BodyHalf::trunk), Names{"Aim_Rifle"});
}

TEST(Arms, KeepTheTrianglesThatHangOnThem) {
    engine::asset::Mesh mesh;
    mesh.positions.resize(4);
    mesh.joints = {{0, 1}, {1, 0}, {1, 0}, {0, 1}};
    mesh.weights = {{0.4f, 0.6f, 0, 0}, {1, 0, 0, 0}, {0.5f, 0.5f, 0, 0}, {0.9f, 0.1f, 0, 0}};
    mesh.indices = {0, 1, 2, 1, 2, 3};
    EXPECT_EQ(submesh(mesh, {false, true}).indices, (std::vector<std::uint32_t>{0, 1, 2}));
}

}  // namespace
}  // namespace qv_show::fighters
