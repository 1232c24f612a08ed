#include "qv_ai/bot/brain.hpp"

#include <array>
#include <cmath>
#include <gtest/gtest.h>

#include "qv_ai/bot/play.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/game/biome_match.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/worldgen/rooms.hpp"

// What people see of bots, each in a scene of its own.
namespace qv_ai::bot {

namespace {

using namespace qv_sim::sim;
using qv_sim::config::ItemKind;
using qv_sim::config::Weapon;
namespace game = qv_sim::game;

Vec3 floor_at(const Sim& sim, Room room, Vec2 at) { return qv_sim::arena::floor_point(site(sim), room, at); }

}  // namespace

TEST(Bots, AimLikePeopleAndTheBetterOnesHitMore) {
    const auto& levels = profile::embedded().base;
    std::array<int, 3> hits{};
    for (const auto& [pilot, profile] : {std::pair{Pilot::Easy, levels.easy}, std::pair{Pilot::Normal, levels.normal},
                                         std::pair{Pilot::Hard, levels.hard}})
        for (std::uint64_t seed = 0; seed < 10; ++seed) {
            Play play(2);
            play.seat(0, pilot, seed);
            stand(play.sim, 0, 0, {4, 14});
            stand(play.sim, 1, 0, {16, 14});
            play.fighter(0).guns[0] = Rounds{12, 500};
            play.fighter(1).health = play.fighter(1).full_health = 1'000'000;
            Vec3 look = play.fighter(0).motion.facing;
            Tick first_shot = 0;
            play.run_until(20, [&](const Command& command) {
                EXPECT_GT(dot(look, command.look), std::cos(profile.turn_rate / 60 * 0.01746f) - 1e-4f);
                look = play.fighter(0).motion.facing;
                if (first_shot == 0 && command.fire) first_shot = play.sim.tick;
                return false;
            });
            EXPECT_GE(first_shot, static_cast<Tick>(profile.reaction * 60));
            hits[static_cast<std::size_t>(pilot) - 3] += 1'000'000 - play.fighter(1).health;
        }
    EXPECT_GT(hits[0], 0);
    EXPECT_GT(2 * hits[1], 3 * hits[0]);
    EXPECT_GT(2 * hits[2], 3 * hits[1]);
}

TEST(Bots, KnowNothingOfFightersTheyDidNotSeeOrHear) {
    Play alone(2), followed(2);
    for (Play* play : {&alone, &followed}) {
        play->seat(0, Pilot::Hard);
        stand(play->sim, 0, 0, {10, 4});
        stand(play->sim, 1, 20, {10, 10});
    }
    // It makes no difference where the other one is while it is silent and out of sight.
    for (int tick = 0; tick < 600; ++tick) {
        alone.run(1.0f / 60), followed.run(1.0f / 60);
        const auto& motion = followed.fighter(0).motion;
        ASSERT_EQ(motion.position, alone.fighter(0).motion.position) << tick;
        game::put_fighter(followed.sim, 1, motion.position - motion.facing * 4, motion.facing);
        if (!followed.seen[0].fighters.empty()) break;
    }
    EXPECT_GT(alone.sim.tick, 20u);
}

TEST(Bots, LookRoundWhenShotFromBehind) {
    Play play(3);
    play.seat(0, Pilot::Easy);
    play.seat(2, Pilot::Hard);
    stand(play.sim, 0, 0, {9, 14});
    stand(play.sim, 1, 0, {17, 14});
    stand(play.sim, 2, 0, {3, 14});
    play.fighter(2).guns[0] = Rounds{12, 500};
    for (std::size_t i = 0; i < 3; ++i) play.fighter(i).health = play.fighter(i).full_health = 1'000'000;
    ASSERT_TRUE(play.run_until(5, [&](const Command&) { return play.fighter(0).health < 1'000'000; }));
    EXPECT_TRUE(play.run_until(3, [&](const Command&) {
        const Vec3 way = play.fighter(2).motion.position - play.fighter(0).motion.position;
        return dot(play.fighter(0).motion.facing, way) > 0.9f * length(way);
    }));
}

// A lost enemy comes back through a gate, whatever lies in the straight line to him.
TEST(Bots, LookForNobodyInTheGround) {
    Play play(6);
    for (FighterId fighter = 0; fighter < 6; ++fighter) {
        play.seat(fighter, Pilot::Hard, 5);
        stand(play.sim, fighter, Room(fighter % 3 * 8), {4 + 2 * static_cast<float>(fighter.index()), 4});
        play.fighter(fighter.index()).health = play.fighter(fighter.index()).full_health = 1'000'000;
    }
    int looks = 0, down = 0;
    play.run_until(60, [&](const Command&) {
        for (std::size_t i = 0; i < 6; ++i) {
            if (!play.seen[i].fighters.empty()) continue;
            ++looks;
            down += dot(play.commands[i].look, play.fighter(i).motion.up) < -0.5f;
        }
        return false;
    });
    EXPECT_GT(looks, 500);
    EXPECT_LT(20 * down, looks) << down;
}

TEST(Bots, BeginLongFightsOnlyInTheirOwnRoomWhenTheyAreHurt) {
    const struct {
        int health;
        float enemy_at;  // on the way to the middle of the next room
        bool fights;
    } cases[] = {{68, 0.45f, true}, {68, 0.6f, false}, {100, 0.6f, true}};
    for (const auto& [health, enemy_at, fights] : cases) {
        Play play(2);
        play.seat(0, Pilot::Normal);
        play.fighter(0).health = health * 100;
        game::set_weapons(play.sim, 0, {.guns = {Rounds{12, 12}}, .in_hand = Weapon::Pistol});
        const Vec3 middle = floor_at(play.sim, 0, {10, 10});
        const Vec3 way = floor_at(play.sim, qv_cube::neighbours(play.sim.cube, 0)[2].room, {10, 10}) - middle;
        game::put_fighter(play.sim, 0, middle + way * 0.1f, way);
        game::put_fighter(play.sim, 1, middle + way * enemy_at, way);
        play.fighter(1).health = play.fighter(1).full_health = 1'000'000;
        play.run(5);
        EXPECT_EQ(!events_of<Shot>(play.sim).empty(), fights) << health << " HP, " << enemy_at;
    }
}

TEST(Bots, DoNotTryToFleeWhenTheyAreHeld) {
    for (const bool held : {false, true}) {
        Play play(2);
        play.seat(0, Pilot::Normal);
        stand(play.sim, 0, 0, {4, 10});
        stand(play.sim, 1, 0, {15, 10});
        game::set_health(play.sim, 0, 3000);
        play.fighter(1).health = play.fighter(1).full_health = 1'000'000;
        if (held) game::apply_effect(play.sim, 1, 0, EffectKind::rooted, 0, 900);
        const bool flees =
            play.run_until(5, [&](const Command&) { return play.brains[0]->activity()->detail == "retreat"; });
        EXPECT_EQ(flees, !held);
    }
}

// A bot that is seen in its hiding place, behind a wall as high as its eyes, does something: it runs on, or fights.
TEST(Bots, NeverFreezeInFrontOfAnEnemy) {
    const auto& config = *qv_sim::config::shared();
    std::vector<qv_sim::worldgen::Room> rooms;
    for (Room room = 0; room < 24; ++room)
        rooms.push_back(qv_sim::worldgen::furnish_room(2, config, room, qv_sim::config::Biome::Abode,
                                                       {{.solid = {.center = {5, 5, 0.8f}, .half = {1, 1, 0.83f}}},
                                                        {.solid = {.center = {5, 15, 0.8f}, .half = {1, 1, 0.83f}}}}));
    const auto arena = qv_sim::worldgen::make_arena(2, config, std::move(rooms));
    for (const std::uint32_t rounds : {0, 12})
        for (std::uint64_t seed = 0; seed < 8; ++seed) {
            Play play(2);
            play.sim.arena = arena;
            play.seat(0, Pilot::Easy, seed);
            stand(play.sim, 0, 0, {3, 3});
            stand(play.sim, 1, 0, {11, 11});
            game::set_health(play.sim, 0, 2000);
            game::set_weapons(play.sim, 0, {.guns = {Rounds{rounds, 0}}, .in_hand = Weapon::Pistol});
            play.fighter(1).health = play.fighter(1).full_health = 1'000'000;
            Vec3 stood_at;
            Tick since = 0;
            EXPECT_FALSE(play.run_until(20,
                                        [&](const Command& command) {
                                            const Vec3 at = play.fighter(0).motion.position;
                                            const bool acts =
                                                command.fire || command.strike || distance(at, stood_at) > 0.5f;
                                            if (acts) stood_at = at;
                                            if (acts || play.seen[0].fighters.empty() || play.fighter(0).room != 0)
                                                since = play.sim.tick;
                                            return play.sim.tick - since >= 120;
                                        }))
                << rounds << " rounds, seed " << seed;
        }
}

TEST(Bots, KeepTheirTargetWhileItIsGoneForAMoment) {
    Play play(3);
    play.seat(0, Pilot::Hard);
    stand(play.sim, 0, 0, {3, 10});
    stand(play.sim, 1, 0, {9, 10});
    stand(play.sim, 2, 0, {13, 13});
    for (const std::size_t enemy : {1u, 2u}) play.fighter(enemy).health = play.fighter(enemy).full_health = 1'000'000;
    const auto target = [&] { return play.brains[0]->activity()->target; };
    ASSERT_TRUE(play.run_until(5, [&](const Command&) { return target() == FighterId{1}; }));
    stand(play.sim, 1, 20, {10, 10});
    play.run(0.5f);
    EXPECT_EQ(target(), FighterId{1});
    play.run(0.5f);
    EXPECT_EQ(target(), FighterId{2});
}

TEST(Bots, HideUntilSuddenDeathIsNear) {
    for (const bool near : {false, true}) {
        Play play(2);
        play.seat(0, Pilot::Easy);
        stand(play.sim, 0, 0, {3, 10});
        stand(play.sim, 1, 0, {17, 10});
        game::set_health(play.sim, 0, 3000);
        play.fighter(0).guns = {};
        play.sim.calendar->forecast = {.next = SuddenDeathAt{near ? 900u : 9000u}};
        const bool attacks = play.run_until(8, [&](const Command&) {
            return distance(play.fighter(0).motion.position, play.fighter(1).motion.position) < 2;
        });
        EXPECT_EQ(attacks, near);
    }
}

TEST(Bots, LeaveTheDarkByTheGate) {
    Play play(1);
    play.seat(0, Pilot::Easy);
    stand(play.sim, 0, 0, {4, 4});
    game::light_room(play.sim, 0, false);
    EXPECT_TRUE(play.run_until(9, [&](const Command&) { return play.fighter(0).room != 0; }));
    play.run(5);
    EXPECT_TRUE(play.sim.lit.has(play.fighter(0).room));
}

TEST(Bots, DoNotStepBackAndForthInAGate) {
    struct Stay {
        Room before{}, in{};
        Tick since = 0;
    };
    int crossings = 0, turned_back = 0;
    for (std::uint64_t seed = 0; seed < 4; ++seed) {
        Play play(12);
        std::array<Stay, 12> stays;
        for (std::size_t i = 0; i < stays.size(); ++i) play.seat(FighterId(i), Pilot::Normal, seed);
        play.run_until(90, [&](const Command&) {
            for (std::size_t i = 0; i < stays.size(); ++i) {
                Stay& stay = stays[i];
                const Fighter& fighter = play.fighter(i);
                if (!fighter.in_play || fighter.room == stay.in) continue;
                ++crossings;
                turned_back += fighter.room == stay.before && play.sim.tick < stay.since + 45;
                stay = {stay.in, fighter.room, play.sim.tick};
            }
            return false;
        });
    }
    EXPECT_GT(crossings, 100);
    EXPECT_LT(30 * turned_back, crossings);
}

TEST(Bots, WalkThroughWallsIfTheyCan) {
    using qv_sim::config::Biome;
    using qv_sim::config::Race;
    for (const Race race : {Race::Selenites, Race::Humans}) {
        Play play(1, Biome::Regolith, race);
        play.seat(0, Pilot::Hard);
        stand(play.sim, 0, 0, {3, 1.5f});
        for (Room room = 0; room < 24; ++room) game::light_room(play.sim, room, room % 4 != 0);
        play.run_until(9, [&](const Command&) { return play.fighter(0).room != 0; });
        EXPECT_NE(play.fighter(0).room, 0);
        EXPECT_EQ(events_of<WallPassed>(play.sim).size(), race == Race::Selenites ? 1u : 0u);
    }
}

TEST(Bots, FetchWhatTheyLack) {
    Play play(1);
    play.seat(0, Pilot::Normal);
    stand(play.sim, 0, 0, {3, 3});
    game::set_health(play.sim, 0, 3000);
    game::lay_item(play.sim, ItemKind::AutoRifle, 20, floor_at(play.sim, 0, {16, 16}));
    game::lay_item(play.sim, ItemKind::Medkit, 0, floor_at(play.sim, 0, {4, 15}));
    EXPECT_TRUE(play.run_until(10, [&](const Command&) { return play.fighter(0).health > 7000; }));
    EXPECT_TRUE(
        play.run_until(10, [&](const Command&) { return play.fighter(0).gun(Weapon::AutoRifle)->has_value(); }));
    EXPECT_TRUE(play.run_until(3, [&](const Command&) { return play.fighter(0).in_hand == Weapon::AutoRifle; }));
}

TEST(Bots, RaiseTheirMateEvenInFrontOfEnemies) {
    for (const Room enemy_in : {Room{20}, Room{0}}) {
        Play play(3);
        play.sim.team_size = 2;
        play.fighter(1).team = play.fighter(0).team;
        play.seat(0, Pilot::Easy);
        play.seat(1, Pilot::Easy);
        stand(play.sim, 0, 0, {3, 3});
        stand(play.sim, 1, 0, {15, 15});
        stand(play.sim, 2, enemy_in, {15, 5});
        play.fighter(2).health = play.fighter(2).full_health = 1'000'000;
        play.fighter(1).fall = Fall{.term_end = 1800};
        EXPECT_TRUE(play.run_until(20, [&](const Command&) { return !play.fighter(1).fall; })) << enemy_in;
    }
}

// A raised fighter has one health point: a core's rings or a sting would bring it down again at once.
TEST(Bots, CrawlOutOfWhatHurtsBeforeTheyAreRaised) {
    using qv_sim::config::Biome;
    using qv_sim::config::PropKind;
    const std::pair<Biome, PropKind> cases[] = {{Biome::Reactor, PropKind::ReactorLid},
                                                {Biome::Garden, PropKind::ThornHedge}};
    for (const auto& [biome, prop] : cases) {
        Play play(2, biome);
        play.sim = biome_match(2, biome, play.fighter(0).race, [prop](qv_sim::arena::Layout& layout) {
            layout.pieces.assign(1, {.prop = prop, .solid = {.center = {10, 10, 1}, .half = {1, 1, 1}}});
        });
        if (biome == Biome::Reactor) play.sim.biomes->radiation.cores.assign(24, 0);
        play.sim.team_size = 2;
        play.fighter(1).team = play.fighter(0).team;
        play.seat(0, Pilot::Easy), play.seat(1, Pilot::Easy);
        stand(play.sim, 0, 0, {12, 13});
        stand(play.sim, 1, 0, {10, 12});
        play.fighter(1).fall = Fall{.term_end = 1800};
        ASSERT_TRUE(play.run_until(25, [&](const Command&) { return !play.fighter(1).fall; }))
            << qv_base::name_of(biome);
        play.run(5);
        EXPECT_TRUE(play.fighter(1).in_play && !play.fighter(1).fall) << qv_base::name_of(biome);
    }
}

TEST(Bots, CrawlOutOfTheDarkToBeRaised) {
    Play play(2);
    play.sim.team_size = 2;
    play.fighter(1).team = play.fighter(0).team;
    play.seat(0, Pilot::Easy), play.seat(1, Pilot::Easy);
    stand(play.sim, 0, qv_cube::neighbours(play.sim.cube, 0)[2].room, {10, 10});
    stand(play.sim, 1, 0, {10, 10});
    game::light_room(play.sim, 0, false);
    play.fighter(1).fall = Fall{.term_end = 1800};
    EXPECT_TRUE(play.run_until(29, [&](const Command&) { return !play.fighter(1).fall; }));
}

TEST(Bots, JoinTheirMateEvenInFrontOfEnemies) {
    Play play(4);
    play.sim.team_size = 2;
    play.fighter(1).team = play.fighter(0).team;
    play.seat(1, Pilot::Easy);
    const Room next = qv_cube::neighbours(play.sim.cube, 0)[2].room;
    stand(play.sim, 0, next, {10, 10});
    stand(play.sim, 1, 0, {10, 10});
    stand(play.sim, 2, 0, {4, 4});
    stand(play.sim, 3, 0, {16, 4});
    for (const std::size_t enemy : {2u, 3u}) play.fighter(enemy).health = play.fighter(enemy).full_health = 1'000'000;
    EXPECT_TRUE(play.run_until(10, [&](const Command&) { return play.fighter(1).room == next; }));
}

TEST(Bots, RunFromAGuardianAndShootBack) {
    Play play(1);
    play.seat(0, Pilot::Hard);
    stand(play.sim, 0, 0, {6, 10});
    game::set_health(play.sim, 0, 4000);
    const Vec3 at = floor_at(play.sim, 0, {12, 10});
    game::hold_guardian(play.sim, game::add_guardian(play.sim, at, -play.fighter(0).motion.facing), true);
    EXPECT_TRUE(play.run_until(8, [&](const Command&) { return play.fighter(0).room != 0; }));
    play.run(3);
    EXPECT_GT(distance(play.fighter(0).motion.position, at), 14);
}

TEST(Bots, ThrowGrenadesThatLandNearTheirTarget) {
    int blasts = 0, harm = 0;
    for (std::uint64_t seed = 0; seed < 12; ++seed) {
        Play play(2);
        play.seat(0, Pilot::Hard, seed);
        stand(play.sim, 0, 0, {2, 13});
        stand(play.sim, 1, 0, {16, 13});
        game::set_weapons(play.sim, 0, {.guns = {Rounds{12, 12}}, .in_hand = Weapon::Pistol, .grenades = 2});
        play.fighter(1).health = play.fighter(1).full_health = 1'000'000;
        play.run(15);
        blasts += static_cast<int>(events_of<GrenadeExploded>(play.sim).size());
        for (const auto& hit : events_of<Damaged>(play.sim)) {
            EXPECT_TRUE(hit.fighter == 1 || hit.cause.kind != CauseKind::grenade);
            harm += hit.cause.kind == CauseKind::grenade;
        }
    }
    EXPECT_GT(blasts, 3);
    EXPECT_GE(2 * harm, blasts);
}

TEST(Bots, ThinkTheSameEveryTime) {
    const auto digest = [](std::uint64_t seed) {
        Play play(6);
        for (FighterId fighter = 0; fighter < 6; ++fighter) {
            play.seat(fighter, fighter % 2 ? Pilot::Hard : Pilot::Easy, seed);
            stand(play.sim, fighter, Room(fighter % 2), {4 + 2 * static_cast<float>(fighter.index()), 4});
        }
        play.run(20);
        return qv_sim::state::digest(play.sim);
    };
    EXPECT_EQ(digest(3), digest(3));
    EXPECT_NE(digest(3), digest(4));
}

}  // namespace qv_ai::bot
