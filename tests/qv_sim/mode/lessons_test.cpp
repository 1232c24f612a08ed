#include <algorithm>
#include <gtest/gtest.h>

#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/mode/matches.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::mode {

namespace {

using config::GameMode;

TEST(Training, ARangeWithTwentyMannequins) {
    Sim sim = match(GameMode::Training);
    ASSERT_EQ(sim.fighters.size(), 21u);
    std::vector<int> races(config::race_count);
    for (const auto& fighter : sim.fighters) {
        EXPECT_TRUE(fighter.is_standing());
        EXPECT_EQ(fighter.conduct, fighter.number == 0 ? Conduct::plays : Conduct::stands);
        if (fighter.number > 0) ++races[static_cast<std::size_t>(fighter.race)];
    }
    EXPECT_EQ(std::ranges::count(races, 0), 0);
    idle_until(sim, 100);
    game::kill(sim, 5, {by_weapon(0, config::Weapon::Pistol)});
    const auto before = sim.fighters[5].motion.position;
    idle_until(sim, 699);
    EXPECT_FALSE(sim.fighters[5].in_play);
    idle_until(sim, 700);
    EXPECT_TRUE(sim.fighters[5].is_standing());
    EXPECT_LT(distance(sim.fighters[5].motion.position, before), 0.1f);
}

TEST(Tutorial, AChapterEndsWhenItsStepsAreDone) {
    Sim sim = match(GameMode::Tutorial);
    ASSERT_EQ(sim.fighters.size(), 1u);
    const auto text = [&] {
        const auto lines = game::lines_for(sim, 0);
        const auto lesson = std::ranges::find(lines, LineSlot::lesson, &Line::slot);
        return lesson == lines.end() ? std::string() : std::string((*lesson)->text());
    };
    idle_until(sim, 10);
    EXPECT_EQ(text(), "Look around: {key:Look}.");
    sim.mode->lessons->wants_next = true;
    idle_until(sim, 11);
    EXPECT_EQ(text(), "Walk to the ring: {key:Move}.");

    std::vector<Command> run(1);
    run[0].wish = {0, 1};
    for (int tick = 0; tick < 120 && text().starts_with("Walk"); ++tick) sim.step(run);
    EXPECT_TRUE(text().starts_with("Hold {key:Run}"));
    EXPECT_EQ(sim.mode->lessons->step, 2);
    for (int step = 2; step < 5; ++step) {
        EXPECT_FALSE(sim.mode->lessons->chapter_done);
        sim.mode->lessons->wants_skip = true;
        idle_until(sim, sim.tick + 1);
    }
    EXPECT_EQ(text(), "Chapter complete");
    EXPECT_TRUE(idle_until(sim, sim.tick + 120));
}

TEST(Tutorial, AShooterComesIn) {
    Sim sim = *Sim::with_teams({.config = config::shared(), .mode = GameMode::Tutorial, .chapter = 1});
    ASSERT_EQ(sim.fighters.size(), 2u);
    EXPECT_FALSE(sim.fighters[1].in_play);
    idle_until(sim, 1);
    EXPECT_TRUE(sim.fighters[1].in_play);
    EXPECT_EQ(sim.fighters[1].mark, 1u);
    idle_until(sim, 10);
    EXPECT_TRUE(sim.mode->lessons->shooters[1].sees_student);
    std::vector<Command> crouch(2);
    crouch[0].crouch = true;
    for (int tick = 0; tick < 60; ++tick) sim.step(crouch);
    EXPECT_FALSE(sim.mode->lessons->shooters[1].sees_student);
    EXPECT_EQ(sim.mode->lessons->step, 1);
}

// Players hold a key before they are told to, and let go late.
TEST(Tutorial, TheCourseIsDoneWithKeysHeldFromTheStart) {
    const auto& chapters = config::shared()->modes.tutorial.course->chapters;
    for (std::uint16_t chapter = 0; chapter < chapters.size(); ++chapter) {
        Sim sim = *Sim::with_teams({.config = config::shared(), .mode = GameMode::Tutorial, .chapter = chapter});
        for (int tick = 0; tick < 1800 && !sim.mode->lessons->chapter_done; ++tick) {
            const auto& lessons = *sim.mode->lessons;
            const auto& step = chapters[chapter].steps[lessons.step];
            const auto& motion = sim.fighters[0].motion;
            Command command{.wish = {0, 1}, .look = motion.facing, .crouch = true};
            if (lessons.goal) {
                const auto [room, at, radius] = *lessons.goal;
                command.look = arena::floor_point(site(sim), room, at) - motion.position;
            }
            // Nobody runs or jumps while crouching.
            command.jump = std::holds_alternative<config::done::Jumped>(step.done);
            if (command.jump || std::holds_alternative<config::done::Sprinted>(step.done)) command.crouch = false;
            if (std::holds_alternative<config::done::Hidden>(step.done)) command.wish = {};
            sim.mode->lessons->wants_next = true;
            std::vector<Command> commands(sim.fighters.size());
            commands[0] = command;
            sim.step(commands);
        }
        EXPECT_TRUE(sim.mode->lessons->chapter_done) << chapters[chapter].id << ", " << sim.mode->lessons->step;
    }
}

TEST(Tutorial, AnActionUnderWayCountsOnceTheStepIsRead) {
    struct Case {
        const char* what;
        std::uint16_t chapter, step;
        Command command;
    };
    for (const auto& [what, chapter, step, command] : std::initializer_list<Case>{
             {"running", 0, 2, {.wish = {0, 1}}},
             {"crouching", 0, 4, {.crouch = true}},
             {"hiding", 1, 0, {.crouch = true}},
         }) {
        Sim sim = *Sim::with_teams(
            {.config = config::shared(), .mode = GameMode::Tutorial, .chapter = chapter, .step = step});
        auto& lessons = *sim.mode->lessons;
        std::vector<Command> commands(sim.fighters.size());
        commands[0] = command;
        commands[0].look = sim.fighters[0].motion.facing;
        // The action counts at once; then it goes on while the step is shown again.
        for (int tick = 0; tick < 20; ++tick) sim.step(commands);
        lessons.step = step;
        lessons.step_began = sim.tick;
        lessons.chapter_done = false;
        sim.mode->decision.reset();
        for (int tick = 0; tick < 29; ++tick) sim.step(commands);
        EXPECT_EQ(lessons.step, step) << what;
        sim.step(commands);
        EXPECT_EQ(lessons.step, step + 1) << what;
    }
}

TEST(Tutorial, KillingTheShooterCountsAsHiding) {
    Sim sim = *Sim::with_teams({.config = config::shared(), .mode = GameMode::Tutorial, .chapter = 1});
    idle_until(sim, 60);
    ASSERT_TRUE(sim.mode->lessons->student.in_sight);
    EXPECT_EQ(sim.mode->lessons->step, 0);
    Sim dead = sim;
    game::kill(sim, 1, {by_weapon(0, config::Weapon::Pistol)});
    idle_until(sim, 61);
    EXPECT_EQ(sim.mode->lessons->step, 1);
    game::kill(dead, 0, {by_weapon(1, config::Weapon::Pistol)});
    idle_until(dead, 120);
    EXPECT_EQ(dead.mode->lessons->step, 0) << "the dead hide from nobody";
}

// A chapter with everything that a step can begin with, and every action that a step can wait for.
config::Chapter full_chapter() {
    namespace done = config::done;
    namespace action = config::action;
    const config::RoomRef here = config::PlayerRoom{}, ridge = config::RidgeRoom{1};
    config::Chapter chapter{.id = "all", .title = "All", .player = {{10, 4}, {10, 10}}};
    chapter.seeded = {config::SeamRoom{0}, ridge};
    chapter.mannequins = {config::Race::Robots, config::Race::Cult};
    const std::vector<std::vector<config::Action>> beginnings{
        {action::Mannequin{0, here, {10, 16}, {10, 4}, config::Script::Shoot, 7}},
        {action::Order{0, config::Script::BackToPlayer}, action::Give{config::Ability::WorldTwist}},
        {action::TwistNow{3}, action::TwistNow{11}},
        {action::Darken{ridge}, action::Darken{here}},
        {action::AllowUlts{false}, action::AllowAbilities{false}},
        {action::FillUlt{}, action::Goal{ridge, {5, 5}}},
        {action::Item{config::FirearmItem{config::Weapon::Rifle}, 10, here, {5, 5}},
         action::Item{config::GrenadeItem{}, 0, ridge, {5, 5}}, action::Item{config::MedkitItem{}, 0, here, {6, 6}}},
        {action::Mannequin{0, ridge, {4, 4}, {10, 4}, config::Script::Stand, 8},
         action::Mannequin{1, here, {14, 14}, {10, 4}, config::Script::Shoot, 9}},
        {action::Withdraw{0}, action::Withdraw{1}, action::Withdraw{1}},
    };
    const std::vector<config::Done> deeds{
        done::Next{},      done::After{{60}},     done::Killed{7},     done::Goal{},
        done::Crouched{},  done::Sprinted{},      done::Jumped{},      done::Reloaded{},
        done::Hidden{},    done::GrenadeThrown{}, done::Fired{},       done::Hit{},
        done::Struck{},    done::PickedUp{},      done::UltStarted{},  done::WeaponSwitched{},
        done::TwistDone{}, done::EnteredRoom{},   done::AbilityUsed{}, done::AbilityUsed{config::Ability::Scan}};
    for (std::size_t i = 0; i < deeds.size(); ++i)
        chapter.steps.push_back({"A text that is much longer than a line of the screen may ever be, and {} holes",
                                 beginnings[i % beginnings.size()], deeds[i]});
    return chapter;
}

TEST(Tutorial, AnyCourseCanBePlayed) {
    auto config = config::embedded();
    config.modes.tutorial.course =
        std::make_shared<const config::CourseConfig>(config::CourseConfig{1.2f, {full_chapter()}});
    const auto shared = share(config);
    for (std::uint16_t first = 0; first < full_chapter().steps.size(); ++first) {
        Sim sim = *Sim::with_teams({.config = shared,
                                    .seed = first,
                                    .mode = GameMode::Tutorial,
                                    .player = static_cast<config::Race>(first % config::race_count),
                                    .step = first});
        std::vector<Command> commands(sim.fighters.size());
        commands[0] = {.wish = {0, 1}, .fire = true, .ultimate = true, .twist = qv_cube::Move{0, 1, 1}};
        for (int tick = 0; tick < 6000 && !sim.results; ++tick) {
            sim.mode->lessons->wants_skip = tick % 150 == 149;
            sim.step(commands);
        }
        EXPECT_TRUE(sim.results) << first;
        EXPECT_TRUE(sim.mode->lessons->chapter_done);
    }
}

TEST(Tutorial, TheStudentTurnsTheCubeWhenItIsAsked) {
    auto config = config::embedded();
    auto course = *config.modes.tutorial.course;
    course.chapters = {full_chapter()};
    course.chapters[0].steps = {{"Read.", {config::action::Give{config::Ability::WorldTwist}}, config::done::Next{}},
                                {"Turn.", {}, config::done::TwistDone{}},
                                {"Read.", {}, config::done::Next{}}};
    config.modes.tutorial.course = std::make_shared<const config::CourseConfig>(course);
    Sim sim = *Sim::with_teams({.config = share(config), .mode = GameMode::Tutorial});
    sim.fighters[0].played_by_person = true;
    std::vector<Command> turn(sim.fighters.size());
    turn[0].twist = qv_cube::Move{0, 1, 1};
    for (int tick = 0; tick < 10; ++tick) sim.step(turn);
    EXPECT_TRUE(events<PlayerTwist>(sim).empty());
    sim.mode->lessons->wants_next = true;
    for (int tick = 0; tick < 10; ++tick) sim.step(turn);
    EXPECT_EQ(events<PlayerTwist>(sim).size(), 1u);
    idle_until(sim, 200);
    EXPECT_EQ(sim.mode->lessons->step, 2);
}

}  // namespace

}  // namespace qv_sim::mode
