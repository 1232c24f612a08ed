#include "qv_show/fighters/doubles.hpp"

#include <gtest/gtest.h>
#include <map>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {
namespace {

using qv_sim::config::Race;
using qv_sim::config::Weapon;

struct Doubled : testing::Test {
    Sim sim;
    TapeFrame frame;
    Eye eye;
    Quality quality;

    void SetUp() override {
        sim.config = qv_sim::config::shared();
        frame.tick = sim.tick = 600;
        for (const Race race : {Race::Mycelians, Race::Mycelians, Race::Humans}) {
            Fighter fighter;
            fighter.number = FighterId(sim.fighters.size());
            fighter.team = static_cast<Team>(sim.fighters.size());
            fighter.race = race;
            fighter.in_play = true;
            fighter.full_health = fighter.health = 100;
            fighter.in_hand = Weapon::Rifle;
            fighter.motion = {.position = {0, 30, 4}, .up = {0, 1, 0}, .facing = {1, 0, 0}};
            sim.fighters.push_back(fighter);
        }
    }
    std::map<DoubleKind, BodyDouble> seen_by(std::size_t viewer) {
        const Scene scene{.sim = sim,
                          .frame = frame,
                          .player = FighterId(viewer),
                          .viewed = FighterId(viewer),
                          .eye = eye,
                          .quality = quality};
        std::map<DoubleKind, BodyDouble> found;
        for (const BodyDouble& one : doubles_of(scene)) found.emplace(one.key.kind, one);
        return found;
    }
};

TEST_F(Doubled, ADecoyFoolsAllButThoseWhoCastOneThemselves) {
    sim.fighters[0].motion.velocity = {3, 0, 1};
    sim.biomes->decoys.push_back(
        {.fighter = FighterId(0), .point = {0, 30, -4}, .up = {0, 1, 0}, .facing = {-1, 0, 0}});
    EXPECT_TRUE(seen_by(0).empty());
    EXPECT_TRUE(seen_by(1).empty());
    const auto seen = seen_by(2);
    ASSERT_TRUE(seen.contains(DoubleKind::decoy));
    const BodyDouble& decoy = seen.at(DoubleKind::decoy);
    EXPECT_EQ(decoy.opacity, 1);
    EXPECT_EQ(decoy.as.in_hand, Weapon::Rifle);
    EXPECT_EQ(decoy.as.motion.velocity, (Vec3{-3, 0, -1}));  // it runs the other way
    eye.outside = 1;
    EXPECT_TRUE(seen_by(2).empty());
}

TEST_F(Doubled, OnlyItsOwnerSeesThroughACopyAndItHoldsWhatHeHolds) {
    sim.fighters[0].health = 10;
    sim.fighters[0].crouched = true;
    sim.laid->helpers.push_back({.number = 5, .owner = FighterId(0), .kind = HelperKind::copy});
    frame.helpers.push_back({.number = 5, .feet = {1, 30, 1}, .up = {0, 1, 0}});
    EXPECT_LT(seen_by(0).at(DoubleKind::copy).opacity, 0.5f);
    const BodyDouble copy = seen_by(2).at(DoubleKind::copy);
    EXPECT_EQ(copy.opacity, 1);
    EXPECT_EQ(copy.as.in_hand, Weapon::Rifle);
    EXPECT_EQ(copy.as.health, 100);
    EXPECT_FALSE(copy.as.crouched);
    EXPECT_EQ(copy.body.feet, (Vec3{1, 30, 1}));
    eye.place.translation = {1, 31.7f, 1.5f};
    EXPECT_EQ(seen_by(2).at(DoubleKind::copy).opacity, 0) << "it runs through the player's own eyes";
}

}  // namespace
}  // namespace qv_show::fighters
