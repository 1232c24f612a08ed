#include <algorithm>
#include <gtest/gtest.h>

#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/mode/matches.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutorial.hpp"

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

}  // namespace

}  // namespace qv_sim::mode
