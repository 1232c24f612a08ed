#include "qv_game/battle/battle.hpp"

#include <cmath>
#include <gtest/gtest.h>

#include "qv_game/battle/matches.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {
namespace {

// What a frame does after its ticks.
void frame(Battle& battle, float share = 1) {
    show(battle, share);
    const Sim& sim = *battle.sim();
    battle.eye =
        follow(battle.camera, sim, battle.shown,
               {.viewed = battle.player, .view = battle.intent.view, .aspect = 16.0f / 9, .seconds = 1 / 60.0f});
}

// Bots stand still, so that only the player changes anything.
std::unique_ptr<Battle> quiet_battle(qv_film::GameMode mode = qv_film::GameMode::BattleRoyale) {
    qv_film::Scenario scenario;
    scenario.seed = 7;
    scenario.mode = mode;
    scenario.bots = qv_ai::bot::Pilot::Idle;
    scenario.play_to = 310;
    auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
    for (int i = 0; i < 60; ++i) frame(*battle);
    return battle;
}

void hold(Battle& battle, Control control, bool down = true) { battle.intent.held[Controls::index(control)] = down; }

TEST(Battle, KeysMoveTheFighterWhereItsPlayerLooks) {
    auto battle = quiet_battle();
    ASSERT_GE(battle->sim()->tick, battle->sim()->mode->plan.scramble_end);
    const auto& fighter = battle->sim()->fighters[battle->player];
    const Vec3 from = fighter.motion.position, ahead = battle->intent.view;
    hold(*battle, Control::forward);
    hold(*battle, Control::run);
    for (int i = 0; i < 30; ++i) {
        tick(*battle);
        frame(*battle);
    }
    const Vec3 way = fighter.motion.position - from;
    EXPECT_GT(length(way), 1.5f);
    EXPECT_GT(dot(way, ahead) / length(way), 0.95f);
}

TEST(Battle, AGuardianThatHasDiedStillLiesThere) {
    const auto& rules = qv_match::RuleSet::shared();
    const auto battle = std::move(*begin_battle(
        qv_film::with_fitting_seed({.script = qv_film::stage::Scene::guardian, .play_to = 740}, rules), rules));
    EXPECT_TRUE(battle->sim()->guardians->all.empty());
    EXPECT_EQ(battle->shown.guardians.size(), 1u);
}

TEST(Battle, OnePressFiresOnceUnlessTheGunIsAutomatic) {
    using qv_sim::config::Weapon;
    auto battle = quiet_battle();
    Fighter& fighter = battle->host()->sim.fighters[battle->player];
    const auto shots = [&](Weapon weapon, int second_press) {
        fighter.in_hand = weapon;
        *fighter.gun(weapon) = qv_sim::sim::Rounds{9, 0};
        const auto before = fighter.shots;
        for (int i = 0; i < 100; ++i) {
            Controls controls;
            controls.all.held.set(Controls::index(Control::fire));
            if (i == 0 || i == second_press) controls.all.pressed = controls.all.held;
            take(battle->intent, controls);
            tick(*battle);
        }
        return fighter.shots - before;
    };
    EXPECT_EQ(shots(Weapon::Pistol, 0), 1u);
    EXPECT_EQ(shots(Weapon::Pistol, 47), 1u);
    EXPECT_EQ(shots(Weapon::Pistol, 48), 2u) << "a press a moment too early is not lost";
    EXPECT_EQ(shots(Weapon::AutoRifle, 0), 5u);
}

TEST(Battle, HiddenFightersAreSeenOnlyFromNearby) {
    auto battle = quiet_battle();
    Sim& sim = battle->host()->sim;
    const auto& own = sim.fighters[battle->player];
    auto& other = sim.fighters[battle->player == 0 ? 1 : 0];
    const auto drawn = [&](float away, bool hides) {
        other.concealed = hides;
        other.motion.position = own.motion.position + own.motion.facing * away;
        battle->fades.tick(sim, {}, {other.number}, battle->player);
        return battle->fades.frame(sim, {.player = battle->player,
                                         .viewer = battle->player,
                                         .frame = battle->shown,
                                         .eye = battle->eye,
                                         .eased = false})[other.number];
    };
    EXPECT_EQ(drawn(8, false), 1);
    EXPECT_EQ(drawn(8, true), 0);
    EXPECT_EQ(drawn(3, true), 1);
}

TEST(Battle, FriendsUnderTheCrosshairTurnTransparentAndFoesNever) {
    auto battle = quiet_battle();
    Sim& sim = battle->host()->sim;
    const FighterId own = battle->player, other(own == 0 ? 1 : 0);
    Body& body = battle->shown.fighters[other] = battle->shown.fighters[own];
    battle->eye.place = engine::looking_at(body.feet + body.up, body.feet + body.up + body.facing, body.up);
    body.feet += body.facing * 3;
    battle->fades.tick(sim, {}, {other}, own);
    sim.fighters[other].team = sim.fighters[own].team;
    for (const bool in_pairs : {false, true}) {
        sim.team_size = in_pairs ? 2 : 1;
        const auto drawn = battle->fades.frame(
            sim, {.player = own, .viewer = own, .frame = battle->shown, .eye = battle->eye, .eased = false});
        EXPECT_EQ(drawn[other], in_pairs ? 0.35f : 1);
    }
}

TEST(Battle, OverTheShoulderPlayersSeeThemselvesWholeOrNotAtAll) {
    auto battle = quiet_battle();
    const Sim& sim = *battle->sim();
    const FighterId own = battle->player;
    const Body& body = battle->shown.fighters[own];
    battle->fades.tick(sim, {}, {own}, own);
    for (const auto& [away, whole] :
         {std::pair{4.0f, 1.0f}, {0.55f, 1.0f}, {0.4f, 0.0f}, {0.55f, 0.0f}, {0.7f, 1.0f}}) {
        battle->eye.place.translation =
            body.feet + body.up * 1.6f + cross(body.facing, body.up) * 0.4f - body.facing * away;
        const auto drawn = battle->fades.frame(
            sim, {.player = own, .viewer = own, .frame = battle->shown, .eye = battle->eye, .eased = false});
        EXPECT_EQ(drawn[own], whole) << away;
    }
}

TEST(Battle, AnAbilityIsChosenUntilTheServerKnowsIt) {
    using enum qv_sim::config::Ability;
    auto battle = quiet_battle();
    std::optional<qv_sim::config::Ability>& known = battle->host()->sim.fighters[battle->player].ability;
    known.reset();
    battle->intent.ability = Scan;
    tick(*battle);
    EXPECT_EQ(known, Scan);
    EXPECT_FALSE(command_now(*battle).ability);
    known.reset();  // the tick with the choice was lost on its way
    EXPECT_EQ(command_now(*battle).ability, Scan);
}

TEST(Battle, OverTheShoulderShotsHitWhatTheCrosshairIsOn) {
    auto battle = quiet_battle();
    const Aim aimed = aim(*battle->sim(), battle->shown, battle->eye, battle->player, battle->intent.view);
    const Vec3 camera = battle->eye.place.translation;
    EXPECT_LT(length(cross(engine::normalized(aimed.point - camera), battle->intent.view)), 1e-3f);
    if (!aimed.stopped) {
        EXPECT_LT(length(cross(engine::normalized(aimed.point - aimed.eyes), aimed.look)), 1e-3f);
    }
}

TEST(Battle, TheViewRidesWithATurningLayer) {
    auto battle = quiet_battle();
    auto& sim = battle->host()->sim;
    const Vec3 feet = sim.fighters[battle->player].motion.position, up = sim.fighters[battle->player].motion.up;
    // Turns the layer that its floor belongs to, about an axis other than the one it stands along.
    const std::uint8_t axis = std::abs(up.x) > 0.5f ? 1 : 0;
    const qv_cube::Move move{.axis = axis, .layer = qv_sim::geom::layer_at(sim.arena->shape, feet[axis])};
    sim.calendar->twists = {{.move = move, .seal = sim.tick + 1, .commit = sim.tick + 61}};
    frame(*battle);
    const Vec3 before = battle->intent.view;
    for (int i = 0; i < 70; ++i) {
        tick(*battle);
        for (float share : {0.5f, 1.0f}) frame(*battle, share);
        const Vec3 look = command_now(*battle).look;
        EXPECT_GT(dot(look, sim.fighters[battle->player].motion.facing), 0.99f)
            << "the fighter turns by no more than its layer does; tick " << i;
    }
    EXPECT_GT(dot(battle->intent.view, engine::rotate(rotation({move, 1}), before)), 0.999f);
}

TEST(Battle, ARespawnOnAnotherFaceLooksIntoTheRoom) {
    auto battle = quiet_battle(qv_film::GameMode::Deathmatch);
    Sim& sim = battle->host()->sim;
    Fighter& fighter = sim.fighters[battle->player];
    const auto step = [&] {
        tick(*battle);
        for (float share : {0.5f, 1.0f}) frame(*battle, share);
    };
    const Vec3 up = fighter.motion.up;
    fighter.motion =
        std::ranges::find_if(sim.fighters, [&](const Fighter& other) { return dot(other.motion.up, up) == 0; })->motion;
    step();
    qv_sim::game::kill(sim, battle->player, {qv_sim::sim::by_weapon(5, qv_sim::config::Weapon::Pistol)});
    step();
    while (!fighter.is_standing()) step();
    ASSERT_EQ(fighter.motion.up, up);
    EXPECT_NEAR(dot(battle->intent.view, up), 0, 0.1f);
}

TEST(Battle, MayBeginAfterThePlayersFirstDeath) {
    const qv_film::Scenario scenario{
        .seed = 11, .mode = qv_film::GameMode::Deathmatch, .bots = qv_ai::bot::Pilot::Hard, .play_to = 3600};
    const auto battle = begin_battle(scenario, qv_match::RuleSet::shared());
    ASSERT_TRUE(battle);
    EXPECT_GT((*battle)->sim()->fighters[(*battle)->player].deaths, 0);
}

TEST(Battle, TheCubeBehindTheMenuTurnsByItself) {
    const qv_film::Scenario scenario = {.seed = 7, .mode = qv_film::GameMode::MenuBackdrop, .size = 3};
    auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
    const qv_cube::Cube before = battle->sim()->cube;
    for (int i = 0; i < 60 * 60; ++i) tick(*battle);
    EXPECT_NE(battle->sim()->cube, before);
}

TEST(Battle, AReplayStopsAtItsLastTick) {
    const auto played = std::move(*begin_battle({.seed = 7}, qv_match::RuleSet::shared()));
    qv_match::Host& host = *played->host();
    host.records = true;
    for (int i = 0; i < 30; ++i) host.step();
    const qv_film::Scenario scenario{.script = std::make_shared<const qv_match::Journal>(qv_match::Journal::of(host)),
                                     .play_to = 60};
    auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
    tick(*battle);
    EXPECT_EQ(battle->sim()->tick, 30u);
}

TEST(Battle, WhatIsUnderWayAtTheEndComesToRest) {
    auto battle = quiet_battle();
    Sim& sim = battle->host()->sim;
    Fighter& winner = sim.fighters[battle->player];
    winner.shield.phase = qv_sim::sim::ShieldPhase::open;
    winner.health = 100;
    sim.calendar->twists = {{.move = {}, .seal = sim.tick, .commit = sim.tick + 30},
                            {.move = {}, .seal = sim.tick + 40, .commit = sim.tick + 70}};
    sim.results = qv_sim::sim::Box(qv_sim::sim::Results{.winner = battle->player});
    const qv_cube::Cube before = sim.cube;
    const Tick end = sim.tick;
    for (int i = 0; i < 60; ++i) tick(*battle);
    EXPECT_EQ(sim.tick, end);
    EXPECT_EQ(sim.cube, before);
    EXPECT_EQ(battle->now.tick, end + 60);
    EXPECT_NE(battle->now.cube, before);
    EXPECT_FALSE(battle->now.turning) << "no other turn begins";
    const Fighter& seen = battle->after->fighters[battle->player];
    EXPECT_EQ(seen.shield.phase, qv_sim::sim::ShieldPhase::closed);
    EXPECT_EQ(seen.health, winner.health);
    EXPECT_TRUE(battle->after->results);
}

TEST(Battle, TheDeadWatchTheirKillerThenOthers) {
    auto battle = quiet_battle();
    Sim sim = *battle->sim();
    const FighterId own = 0, killer = 5;
    Watching watching{.fast_after_death = true};
    watch(watching, sim, {}, own, {.step = 1});
    EXPECT_FALSE(watching.fighter) << "the living watch nobody else";
    EXPECT_FALSE(watching.fast);

    sim.fighters[own].health = 0;
    const std::vector<TimedEvent> log{{sim.tick, Died{own, by_weapon(killer, qv_sim::config::Weapon::Pistol)}}};
    const auto pass = [&](Tick ticks) {
        sim.tick += ticks;
        watch(watching, sim, log, own, {});
    };
    pass(0);
    pass(119);
    EXPECT_FALSE(watching.fighter);
    pass(1);
    EXPECT_EQ(watching.fighter, killer);
    watch(watching, sim, log, own, {.step = 1});
    EXPECT_EQ(watching.fighter, killer + 1);
    sim.fighters[killer + 1].health = 0;
    pass(0);
    pass(90);
    EXPECT_EQ(watching.fighter, killer + 2);
    sim.fighters[own].health = 100;
    pass(1);
    EXPECT_FALSE(watching.fighter) << "back in play";
}

TEST(Battle, TheDeadOfAPairWatchTheirPartnerAlone) {
    auto battle = quiet_battle();
    Sim sim = *battle->sim();
    const FighterId own = 0, killer = 5, partner = 9;
    sim.team_size = 2;
    sim.fighters[own].team = sim.fighters[partner].team = 99;
    sim.fighters[own].in_play = false;
    const std::vector<TimedEvent> log{{sim.tick, Died{own, by_weapon(killer, qv_sim::config::Weapon::Pistol)}}};
    Watching watching;
    const auto pass = [&](int step) {
        watch(watching, sim, log, own, {.step = step});
        sim.tick += 120;
        watch(watching, sim, log, own, {});
    };
    pass(0);
    EXPECT_EQ(watching.fighter, partner);
    EXPECT_FALSE(can_watch_others(sim, own, partner));
    pass(1);
    EXPECT_EQ(watching.fighter, partner);
    sim.fighters[partner].in_play = false;
    pass(0);
    EXPECT_TRUE(sim.fighters[*watching.fighter].in_play) << "then others";
}

}  // namespace
}  // namespace qv_game
