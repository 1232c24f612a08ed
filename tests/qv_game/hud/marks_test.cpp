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

}  // namespace
}  // namespace qv_game
