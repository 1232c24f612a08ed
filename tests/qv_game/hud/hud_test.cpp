#include <gtest/gtest.h>

#include "engine/text/font.hpp"
#include "qv_game/battle/battle.hpp"
#include "qv_game/hud/condition.hpp"
#include "qv_game/hud/facing.hpp"
#include "qv_game/hud/feed.hpp"
#include "qv_game/hud/hints.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_game/menu/lessons.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {
namespace {

std::unique_ptr<Battle> idle_battle() {
    qv_film::Scenario scenario;
    scenario.seed = 7;
    scenario.bots = qv_ai::bot::Pilot::Idle;
    scenario.play_to = 310;
    return std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
}

TEST(Hud, TellsWhetherTheNextEventAffectsThePlayer) {
    auto battle = idle_battle();
    Sim& sim = battle->host()->sim;
    const Fighter& own = sim.fighters[battle->player];
    const qv_cube::Cell cell = cell_of(sim.cube, qv_cube::block_of(sim.cube.size, own.room));
    Ahead& next = sim.calendar->forecast.next;
    for (std::uint8_t axis = 0; axis < 3; ++axis)
        for (std::uint8_t layer = 0; layer < sim.cube.size; ++layer) {
            next = Twist{.move = {0, axis, layer}};
            EXPECT_EQ(affected_note(sim, own), layer == cell[axis] ? words("hud.turns_too") : "");
        }
    next = Blackout{.rooms = {own.room}};
    EXPECT_EQ(affected_note(sim, own), words("hud.dark_too"));
    next = Blackout{.rooms = {static_cast<Room>(own.room + 1)}};
    EXPECT_EQ(affected_note(sim, own), "");
}

TEST(Hud, TellsWhatHoldsThePlayer) {
    using enum EffectKind;
    const std::pair<std::vector<EffectKind>, std::string_view> cases[] = {
        {{rooted}, "status.rooted"}, {{rooted, no_attack}, "status.held"}, {{on_knees, rooted}, "status.knees"}};
    for (const auto& [effects, key] : cases) {
        auto battle = idle_battle();
        Sim& sim = battle->host()->sim;
        Fighter& own = sim.fighters[battle->player];
        for (const EffectKind kind : effects) qv_sim::game::apply_effect(sim, 5, own.number, kind, 0, 60);
        const auto told = statuses_of(sim, own, {});
        ASSERT_FALSE(told.empty()) << key;
        EXPECT_EQ(told.front().text, words(key));
    }
}

TEST(Hud, WhatEndsAtAnUnknownTimeIsShownWithoutOne) {
    auto battle = idle_battle();
    Sim& sim = battle->host()->sim;
    Fighter& other = sim.fighters[battle->player + 1];
    other.ability = qv_sim::config::Ability::Scan;
    other.ultimate.until = other.held.end = qv_base::never;
    other.hot_until = qv_base::never;
    EXPECT_EQ(ultimate_of(sim, other, false)->text, ultimate_name(other));
    EXPECT_EQ(ability_of(sim, other, false)->bar.text, translate("Room scanner"));
    EXPECT_EQ(statuses_of(sim, other, {}).front().text, words("status.heated"));
}

TEST(Hud, BeingSeenInTallGrassIsShownOnce) {
    auto battle = idle_battle();
    Sim& sim = battle->host()->sim;
    Fighter& own = sim.fighters[battle->player];
    own.race = Race::Humans;
    own.zone = qv_sim::config::ZoneKind::Grass;
    own.exposed = true;
    own.cover_spent = sim.config->biomes.forest.conceal_time;
    const auto told = statuses_of(sim, own, {});
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told.front().text, words("status.exposed"));
}

TEST(Hud, ALessonInRunningOrJumpingTellsAPlayerWhoCrouchesToStandUp) {
    for (const auto& [step, waits] : {std::pair{1, false}, {2, true}, {3, true}, {4, false}}) {
        qv_film::Scenario scenario{.mode = qv_film::GameMode::Tutorial, .step = static_cast<std::uint16_t>(step)};
        const auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
        for (const bool crouched : {false, true}) {
            battle->host()->sim.fighters[battle->player].crouched = crouched;
            qv_show::LessonView lesson{.line = {.text = "the step"}};
            put_lesson(lesson, *battle);
            EXPECT_EQ(lesson.line.text, crouched && waits ? words("lesson.upright") : "the step") << step;
        }
    }
}

TEST(Hud, ANameFadesOnceItsFighterIsNoLongerFound) {
    auto battle = idle_battle();
    Sim& sim = battle->host()->sim;
    const FighterId own = battle->player, other(own == 0 ? 1 : 0);
    Fades fades;
    fades.tick(sim, {}, {}, own);
    EXPECT_EQ(fades.name(other, sim.tick), 0);
    sim.fighters[own].held.found = {other};
    fades.tick(sim, {}, {}, own);
    EXPECT_EQ(fades.name(other, sim.tick), 1);
    sim.fighters[own].held.found = {};
    sim.tick += 6;
    fades.tick(sim, {}, {}, own);
    EXPECT_FLOAT_EQ(fades.name(other, sim.tick), 0.6f);
    EXPECT_EQ(fades.name(other, sim.tick + 9), 0);
    fades.tick(sim, {}, {}, other);  // looking through other eyes
    EXPECT_EQ(fades.name(other, sim.tick), 0);
}

TEST(Hud, TheDeadReadWhichPlaceTheyTake) {
    auto battle = idle_battle();
    Sim& sim = battle->host()->sim;
    sim.fighters[battle->player].in_play = false;
    sim.fighters[battle->player].died_at = sim.tick;
    const auto end = death_view_of(*battle);
    EXPECT_EQ(end.place, say("death.place", 24, 24));
    EXPECT_TRUE(end.fresh);
    sim.tick += 300;
    EXPECT_FALSE(death_view_of(*battle).fresh);
    sim.team_size = 2;
    EXPECT_TRUE(death_view_of(*battle).place.ends_with("12")) << "pairs share a place";
}

TEST(Feed, NamesTheKillerButNobodyWhereAGuardianFades) {
    const cli::Launch launch;
    ClientState state{.launch = launch};
    state.battle = idle_battle();
    Battle& battle = *state.battle;
    const qv_show::Scene scene{.sim = *battle.sim(),
                               .frame = battle.shown,
                               .player = battle.player,
                               .viewed = battle.player,
                               .eye = battle.eye,
                               .quality = state.quality};
    const FighterId one(battle.player == 1 ? 2 : 1), other(one + 2);
    const std::pair<Event, std::string> cases[] = {{Died{one, by_guardian(1)}, std::string(words("battle.guardian"))},
                                                   {Died{one, by_grenade(other)}, names_of(battle)(other)},
                                                   {GuardianDied{1, by_grenade(other)}, names_of(battle)(other)},
                                                   {GuardianDied{1, by_guardian(1)}, ""}};
    for (const auto& [event, killer] : cases) {
        battle.log = {{battle.sim()->tick, event}};
        const auto feed = feed_of(state, scene);
        ASSERT_EQ(feed.size(), 1u);
        EXPECT_EQ(feed[0].killer, killer);
    }
}

// The dot between two hints disappears where a line breaks.
TEST(Hints, BreakIntoWholeLines) {
    const std::string hints = non_breaking("R — reload · V — view");
    for (const char* room : {"R — reload", "R — reload ·"}) {
        std::vector<std::string> found;
        const float width = engine::text::sans().width(room, 10);
        for (engine::text::Lines lines(engine::text::sans(), hints, 10, width); lines.next();)
            found.emplace_back(lines.words());
        EXPECT_EQ(found, (std::vector{non_breaking("R — reload"), non_breaking("V — view")}));
    }
}

TEST(Map, KeepsItsWay) {
    qv_cube::Cube cube{.size = 3};
    const FighterId own = 4, other = 5;
    const auto room_on = [&](qv_cube::Face face, Vec3 place) { return *room_at(cube, face, place); };
    const qv_cube::Face top = face_towards({0, 1, 0}), side = face_towards({1, 0, 0});
    const Vec3 ahead{1, 0, 0}, away{0, 0, -1};
    MapUp up;
    up.follow(cube, own, room_on(top, {0, 2, 0}), ahead);
    EXPECT_EQ(up.now(cube), ahead);
    // Looking around, and walking on the face.
    up.follow(cube, own, up.room, away);
    up.follow(cube, own, room_on(top, {2, 2, 0}), away);
    EXPECT_EQ(up.now(cube), ahead);
    // Straight on over an edge, and back.
    up.follow(cube, own, room_on(side, {2, 2, 0}), away);
    EXPECT_EQ(up.now(cube), (Vec3{0, -1, 0}));
    up.follow(cube, own, room_on(top, {2, 2, 0}), away);
    EXPECT_EQ(up.now(cube), ahead);
    // Carried by a layer: the upper one turns about the axis that points up.
    const qv_cube::Move move{.axis = 1, .layer = 2};
    turn(cube, move);
    up.follow(cube, own, up.room, ahead);
    EXPECT_EQ(std::abs(up.now(cube).z), 1);
    // Another fighter that is watched has a map of its own.
    up.follow(cube, other, up.room, ahead);
    EXPECT_EQ(up.now(cube), ahead);
}

}  // namespace
}  // namespace qv_game
