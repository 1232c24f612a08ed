#include "qv_sim/game/guardians.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/biome_match.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_sim::game {
namespace {

// A small match with a guardian. It stands at (u, v) of room 0 and acts at once.
Sim match_with_guardian(std::size_t fighters, Vec2 at) {
    auto sim = sim::small_match(fighters);
    const auto here = site(sim);
    const Vec3 point = arena::floor_point(here, 0, at);
    sim.guardians->all.push_back(make_guardian(sim, 1, point, arena::floor_point(here, 0, {10, 10}) - point));
    return sim;
}

Guardian& guardian(Sim& sim) { return sim.guardians->all.at(0); }

// Ticks until an event of a kind, at most `most`.
template <class Kind>
int ticks_until(Sim& sim, int most) {
    sim.events.clear();
    for (int tick = 1; tick <= most; ++tick) {
        idle(sim, 1);
        if (!sim::events_of<Kind>(sim).empty()) return tick;
    }
    return -1;
}

TEST(Guardians, PushFightersIntoTheNextRoom) {
    auto sim = match_with_guardian(1, {0.5f, 10});  // in the gate
    sim::stand(sim, 0, 0, {0.02f, 10});
    const Room before = sim.fighters[0].room;
    TickContext tick;
    walk_guardians(sim, tick);
    EXPECT_NE(sim.fighters[0].room, before);
    EXPECT_EQ(sim.fighters[0].room, arena::room_under(site(sim), sim.fighters[0].motion.position));
}

TEST(Guardians, ComeOutOfTheDark) {
    struct Case {
        std::uint8_t size;
        std::vector<Tick> after;  // the first room that goes dark
    };
    for (const auto& [size, after] : {Case{2, {}}, Case{3, {0}}, Case{4, {0, 600}}}) {
        auto match = Sim::with_teams({.config = config::shared(), .seed = 5, .size = size});
        ASSERT_TRUE(match);
        auto& sim = *match;
        sim.undecided = true;
        std::vector<Tick> came;
        Tick dark = 0;
        while (sim.tick < 60000 && (dark == 0 || sim.tick < dark + 700)) {
            for (auto& fighter : sim.fighters) fighter.health = fighter.full_health;
            idle(sim, 1);
            if (dark == 0 && sim.darkened > 0) dark = sim.tick;
            for (std::size_t i = 0; i < sim::events_of<GuardianCame>(sim).size(); ++i) came.push_back(sim.tick - dark);
            sim.events.clear();
        }
        EXPECT_EQ(came, after) << int{size};
    }
}

TEST(Guardians, FadeAwayAndLeaveTwoFirearms) {
    auto sim = match_with_guardian(0, {5, 5});
    idle(sim, 11999);
    EXPECT_EQ(guardian(sim).health, 2);
    idle(sim, 1);
    EXPECT_TRUE(sim.guardians->all.empty());
    const auto died = sim::events_of<GuardianDied>(sim);
    ASSERT_EQ(died.size(), 1u);
    EXPECT_EQ(died[0].cause, by_guardian(1));
    const auto loot = sim::events_of<GuardianLoot>(sim);
    ASSERT_EQ(loot.size(), 2u);
    EXPECT_NE(loot[0].kind, loot[1].kind);
}

TEST(Guardians, ComeBackToTheRange) {
    auto match = Sim::with_teams({.config = config::shared(), .mode = config::GameMode::Training});
    ASSERT_TRUE(match);
    auto& sim = *match;
    idle(sim, 5);
    const auto lying = sim.items.size();
    const Vec3 place = guardian(sim).motion.position;
    hit_guardian(sim, guardian(sim), by_grenade(0), 20000);
    idle(sim, 1);
    EXPECT_TRUE(sim.guardians->all.empty());
    EXPECT_EQ(sim.items.size(), lying + 2);
    idle(sim, 600);
    ASSERT_EQ(sim.guardians->all.size(), 1u);
    EXPECT_EQ(guardian(sim).motion.position, place);
    EXPECT_EQ(sim.items.size(), lying);
}

TEST(Guardians, WalkUpAndStrike) {
    auto sim = match_with_guardian(1, {5, 10});
    guardian(sim).beam_rest = 1000;
    idle(sim, 30);
    EXPECT_NEAR(length(guardian(sim).motion.velocity), 3.6f, 0.01f);
    ASSERT_GT(ticks_until<GuardianSwing>(sim, 200), 0);
    EXPECT_EQ(ticks_until<GuardianBlow>(sim, 100), 24);
    EXPECT_EQ(sim.fighters[0].health, 7500);
    EXPECT_EQ(ticks_until<GuardianSwing>(sim, 100), 36);
    const float gap = distance(middle(sim, guardian(sim)), middle(sim, sim.fighters[0]));
    EXPECT_LE(gap, 1.6f);
    EXPECT_GT(gap, 1.45f);
}

TEST(Guardians, ChargeAndFire) {
    bool held = false, fired_at_once = false;
    for (std::uint64_t seed = 0; seed < 12; ++seed) {
        auto sim = match_with_guardian(1, {2, 10});
        sim.seed = seed;
        stand(sim, 0, 0, {18, 10});
        sim.fighters[0].full_health = sim.fighters[0].health = 1000000;
        ASSERT_GT(ticks_until<GuardianBeam>(sim, 300), 0);
        const auto before = sim.fighters[0].health;
        EXPECT_EQ(before, 1000000 - 3500);
        const int next = ticks_until<GuardianBeam>(sim, 400);
        EXPECT_GE(next, 180);
        EXPECT_LE(next, 360);
        held |= next > 180;
        fired_at_once |= next == 180;
    }
    EXPECT_TRUE(held);
    EXPECT_TRUE(fired_at_once);
}

TEST(Guardians, AShieldGivesHalfBack) {
    auto sim = match_with_guardian(2, {5, 10});
    stand(sim, 1, 7, {10, 10});
    auto& target = guardian(sim);
    target.shield.phase = ShieldPhase::open;
    target.threat_at = 0;
    const auto stamina = target.stamina;
    hit_guardian_shield(sim, target, by_weapon(1, config::Weapon::Pistol), 2000, {}, 1, false);
    for (int pellet = 0; pellet < 3; ++pellet)
        hit_guardian_shield(sim, target, by_weapon(1, config::Weapon::Shotgun), 101, {}, 2, true);
    hit_guardian_shield(sim, target, by_nobody(CauseKind::lava), 2000, {}, 3, false);
    idle(sim, 1);
    EXPECT_EQ(sim.fighters[1].health, 10000 - 1000 - 152);
    const auto points = static_cast<float>(stamina - guardian(sim).stamina) / 60;
    EXPECT_NEAR(points, 23.03f + sim.config->fighter.shield.stamina_cost / 60, 0.1f);
}

TEST(Guardians, TakeThePelletsOfAShotAsOneWound) {
    auto sim = match_with_guardian(1, {5, 10});
    for (const std::uint32_t shot : {2u, 2u, 3u, 2u})
        hit_guardian(sim, guardian(sim), by_weapon(0, config::Weapon::Shotgun), 500, shot);
    hit_guardian(sim, guardian(sim), by_grenade(0), 100);
    hit_guardian(sim, guardian(sim), by_grenade(0), 100);
    idle(sim, 1);
    std::vector<std::int32_t> amounts;
    for (const auto& wound : sim::events_of<GuardianDamaged>(sim)) amounts.push_back(wound.amount);
    EXPECT_EQ(amounts, (std::vector<std::int32_t>{1500, 500, 100, 100}));
}

TEST(Guardians, RaiseAndLowerTheirShield) {
    auto sim = match_with_guardian(1, {5, 10});
    hit_guardian(sim, guardian(sim), by_weapon(0, config::Weapon::Pistol), 1000);
    sim.fighters[0].in_hand = config::Weapon::Sword;  // nobody aims at it
    EXPECT_EQ(ticks_until<GuardianShieldUp>(sim, 10), 2);
    EXPECT_EQ(ticks_until<GuardianShieldDown>(sim, 200), 59);
}

// Two that are on their way home meet head-on.
TEST(Guardians, PassEachOtherWithoutMerging) {
    auto sim = match_with_guardian(0, {5, 10});
    const Vec3 left = guardian(sim).home, right = arena::floor_point(site(sim), 0, {15, 10});
    sim.guardians->all.push_back(make_guardian(sim, 2, right, left - right));
    auto &first = sim.guardians->all[0], &second = sim.guardians->all[1];
    std::swap(first.home, second.home);
    first.state = second.state = GuardianState::returns;
    while (sim.tick < 600 && second.state != GuardianState::waits) {
        idle(sim, 1);
        EXPECT_GT(distance(first.motion.position, second.motion.position), 0.9f) << sim.tick;
    }
    EXPECT_LT(distance(first.motion.position, right), 0.6f);
    EXPECT_LT(distance(second.motion.position, left), 0.6f);
}

// The first one waits at home, or four metres from it because it found no way.
TEST(Guardians, WaitSideBySideIfTheyShareAHome) {
    for (const float first : {10.0f, 14.0f}) {
        auto sim = match_with_guardian(0, {first, 10});
        const Vec3 home = arena::floor_point(site(sim), 0, {10, 10});
        auto& all = sim.guardians->all;
        for (const float u : {15.0f, 16.5f, 18.0f})
            all.push_back(make_guardian(sim, 2, arena::floor_point(site(sim), 0, {u, 10}), {}));
        for (auto& guardian : all) guardian.home = home, guardian.state = GuardianState::returns;
        all[0].state = GuardianState::waits;
        idle(sim, 600);
        for (std::size_t i = 1; i < all.size(); ++i) {
            EXPECT_EQ(all[i].state, GuardianState::waits) << i;
            EXPECT_LT(distance(all[i].motion.position, home), 1.5f * static_cast<float>(i)) << i;
        }
    }
}

TEST(Guardians, StandInAnyNumber) {
    auto sim = match_with_guardian(0, {5, 10});
    guardian(sim).scripted = true;
    sim.guardians->all.resize(300, guardian(sim));
    idle(sim, 2);
    EXPECT_EQ(sim.guardians->all.size(), 300u);
}

// A loaded match goes on like the original, while layers carry the guardian about.
TEST(Guardians, AreSavedAndLoaded) {
    const sim::MatchSetup setup{.config = config::shared(), .seed = 5, .size = 3};
    auto match = Sim::with_teams(setup), again = Sim::with_teams(setup);
    ASSERT_TRUE(match && again);
    auto& sim = *match;
    const auto go_on = [](Sim& some) {
        for (auto& fighter : some.fighters) fighter.health = fighter.full_health;
        idle(some, 1);
        some.events.clear();
    };
    while (sim.guardians->all.empty() && sim.tick < 20000) go_on(sim);
    for (int i = 0; i < 100; ++i) go_on(sim);
    ASSERT_FALSE(sim.guardians->all.empty());

    auto saved = state::read_match(state::save(sim));
    ASSERT_TRUE(saved);
    ASSERT_TRUE(state::restore(*again, std::move(*saved)));
    const Tick until = sim.tick + 2000;
    const auto twists = sim.calendar->ordered;
    while (sim.tick < until) {
        go_on(sim);
        go_on(*again);
        ASSERT_EQ(state::first_difference(sim, *again), "") << sim.tick;
    }
    EXPECT_GT(sim.calendar->ordered, twists);
}

// Through doors, round corners and over the edges of the Cube.
TEST(Guardians, FindTheirWay) {
    auto match = Sim::with_teams({.config = config::shared(), .seed = 11, .size = 3, .mode = config::GameMode::Single});
    ASSERT_TRUE(match);
    int arrived = 0;
    for (Room room = 0; room < 54; room = Room(room + 3)) {
        auto sim = *match;
        sim.fighters.resize(1);
        const auto here = site(sim);
        sim.fighters[0].full_health = sim.fighters[0].health = 100000000;
        sim.guardians->all.push_back(
            make_guardian(sim, 1, arena::marker_point(here, room, arena::Marker::Spawn), {1, 2, 3}));
        guardian(sim).health = 1000000;
        for (int i = 0; i < 6000 && sim::events_of<GuardianBlow>(sim).empty(); i += 10) {
            guardian(sim).beam_rest = 100;
            idle(sim, 10);
        }
        if (sim::events_of<GuardianBlow>(sim).empty())
            ADD_FAILURE() << "from room " << room << " it got to room " << guardian(sim).room;
        else
            ++arrived;
    }
    EXPECT_EQ(arrived, 18);
}

}  // namespace
}  // namespace qv_sim::game
