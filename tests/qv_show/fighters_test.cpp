#include <algorithm>
#include <gtest/gtest.h>

#include "qv_show/fighters/arms.hpp"
#include "qv_show/fighters/clips.hpp"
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
    // The clips of one half with their shares, the largest first.
    std::vector<std::string> seen(Half half) {
        const Scene scene{
            .sim = sim, .frame = frame, .player = 0, .viewed = 0, .eye = eye, .quality = quality, .eased = false};
        Gait gait;
        std::vector<engine::scene::Playing> playing;
        animate(gait, scene, fighter, model, playing);
        std::erase_if(playing, [&](const auto& one) { return (one.groups & static_cast<std::uint32_t>(half)) == 0; });
        std::ranges::sort(playing, std::greater(), &engine::scene::Playing::weight);
        std::vector<std::string> names;
        for (const auto& one : playing) names.push_back(model.clips[one.clip].name);
        return names;
    }
};

using Names = std::vector<std::string>;

TEST_F(Moving, LegsFollowTheWayAndArmsTheWeapon) {
    EXPECT_EQ(seen(Half::legs), Names{"Idle"});
    EXPECT_EQ(seen(Half::trunk), Names{"Aim_Rifle"});
    fighter.motion.velocity = {0, 0, 6};
    EXPECT_EQ(seen(Half::legs), Names{"Run_F"});
    fighter.motion.velocity = {-5, 0, 2};  // its right hand is at -x
    EXPECT_EQ(seen(Half::legs), (Names{"Strafe_R", "Run_F"}));
    fighter.motion.velocity = {0, 0, -2.4f};
    EXPECT_EQ(seen(Half::legs), Names{"Walk_B"});
    fighter.crouched = true;
    fighter.in_hand = Weapon::Pistol;
    fighter.reload_left = 30;
    EXPECT_EQ(seen(Half::legs), Names{"Crouch_Walk"});
    EXPECT_EQ(seen(Half::trunk), Names{"Reload"});
    fighter.health = 0;
    EXPECT_EQ(seen(Half::legs), Names{"Death"});
}

TEST_F(Moving, AGrenadeIsHeldUpSwungAndThrown) {
    const auto& config = sim.config->weapons.grenade;
    fighter.hand = {.state = HandState::ready};
    EXPECT_EQ(seen(Half::trunk), Names{"Aim_Pistol"});
    fighter.hand = {.state = HandState::swinging};
    EXPECT_EQ(seen(Half::trunk), Names{"Melee"});
    fighter.hand = {.state = HandState::raising};
    fighter.throw_pause = static_cast<std::uint8_t>(config.throw_interval.count - 5);
    EXPECT_EQ(seen(Half::trunk), Names{"Melee"});
    fighter.throw_pause -= 30;
    EXPECT_EQ(seen(Half::trunk), Names{"Aim_Rifle"});
}

TEST(Arms, KeepTheTrianglesThatHangOnThem) {
    engine::asset::Mesh mesh;
    mesh.positions.resize(4);
    mesh.joints = {{0, 1}, {1, 0}, {1, 0}, {0, 1}};
    mesh.weights = {{0.4f, 0.6f, 0, 0}, {1, 0, 0, 0}, {0.5f, 0.5f, 0, 0}, {0.9f, 0.1f, 0, 0}};
    mesh.indices = {0, 1, 2, 1, 2, 3};
    EXPECT_EQ(part_of(mesh, {false, true}).indices, (std::vector<std::uint32_t>{0, 1, 2}));
}

}  // namespace
}  // namespace qv_show::fighters
