#include "qv_game/hud/marks.hpp"

#include <gtest/gtest.h>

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
    keep_off(panels, {1280, 720}, marks);
    EXPECT_NEAR(marks[0].at.x, 0.25f, 1e-3f);  // 30 beside the panel
    EXPECT_NEAR(marks[0].at.y, marks[0].at.x, 1e-3f);
    EXPECT_EQ(marks[1].at, (engine::Vec2{0.5f, 0.1f}));
}

}  // namespace
}  // namespace qv_game
