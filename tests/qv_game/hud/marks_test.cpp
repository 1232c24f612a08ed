#include "qv_game/hud/marks.hpp"

#include <gtest/gtest.h>

#include "qv_game/battle/battle.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/mode/lessons.hpp"
#include "qv_sim/mode/mode.hpp"

namespace qv_game {
namespace {

TEST(Fuse, BlinksInItsLastTwoSecondsAndCountsTenthsInTheLast) {
    struct Case {
        Tick left;
        std::string text;
        float alpha;
    };
    const Case cases[] = {{121, "3", 1},     {120, "2", 1},    {60, "1", 1}, {59, "0.9", 1},
                          {52, "0.9", 0.3f}, {6, "0.1", 0.3f}, {0, "0.1", 1}};
    for (const Case& c : cases) {
        const Fuse fuse = fuse_of(c.left);
        EXPECT_EQ(fuse.text, c.text) << c.left;
        EXPECT_EQ(fuse.colour.w, c.alpha) << c.left;
    }
}

TEST(Marks, OfAMateLeaveThePanelsAndStayInTheirDirection) {
    const engine::ui::Rect panels[] = {{14, 12, 276, 200}};
    std::vector<qv_show::MateMark> marks{{.at = {0.1f, 0.1f}}, {.at = {0.5f, 0.1f}}};
    move_off_panels(panels, {1280, 720}, marks);
    EXPECT_NEAR(marks[0].at.x, 0.25f, 1e-3f);  // 30 beside the panel
    EXPECT_NEAR(marks[0].at.y, marks[0].at.x, 1e-3f);
    EXPECT_EQ(marks[1].at, (engine::Vec2{0.5f, 0.1f}));
}

TEST(Marks, LeadAPlayerWhoLooksAwayToTheRingOfALesson) {
    const qv_film::Scenario scenario{.mode = qv_film::GameMode::Tutorial, .step = 1};
    const auto battle = std::move(*begin_battle(scenario, qv_match::RuleSet::shared()));
    show(*battle, 1);
    const Sim& sim = *battle->sim();
    const auto& ring = sim.mode->lessons->goal;
    ASSERT_TRUE(ring);
    const qv_show::Body& own = battle->shown.fighters[battle->player];
    const Vec3 goal = qv_sim::arena::floor_point({*sim.arena, sim.cube}, ring->room, ring->at),
               head = own.feet + own.up * 1.6f;
    const auto mark = [&](Vec3 target) {
        const qv_show::Eye eye{.place = engine::looking_at(head, target, own.up), .angle = 1};
        const qv_show::Quality quality;
        return goal_mark({.sim = sim, .frame = battle->shown, .eye = eye, .quality = quality}, {1280, 720},
                         {0.3f, 0.3f});
    };
    EXPECT_FALSE(mark(goal));
    const Vec3 right = cross(goal - head, own.up);
    EXPECT_GT(mark(head - right).value().at.x, 0.7f);
    EXPECT_LT(mark(head + right).value().at.x, 0.3f);
}

}  // namespace
}  // namespace qv_game
