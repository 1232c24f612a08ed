#include "qv_show/played_tape.hpp"

#include <gtest/gtest.h>

namespace qv_show {
namespace {

TapeFrame frame(Tick tick) { return {.tick = tick}; }

TEST(PlayedTape, GoesOnEvenlyWhateverComes) {
    PlayedTape tape;
    double last = 0;
    Tick tick = 100;
    for (int i = 0; i < 600; ++i) {
        // No tick in every third picture, and two in the next.
        for (int k = i % 3 == 0 ? 0 : i % 3 == 1 ? 2 : 1; k > 0; --k) tape.push(frame(tick++));
        tape.advance(1 / 60.0f);
        const double shown = tape.empty() ? 0 : tape.newest().tick - tape.behind();
        if (i > 200) {
            EXPECT_NEAR(shown - last, 1, 0.11) << i;
        }
        EXPECT_LE(tape.behind(), 6);
        last = shown;
    }
}

TEST(PlayedTape, AnotherMomentRestartsIt) {
    PlayedTape tape;
    tape.push(frame(10));
    tape.advance(0.1f);
    tape.push(frame(500));
    tape.advance(0);
    EXPECT_DOUBLE_EQ(tape.behind(), 1.25);
    tape.push(frame(40));
    tape.advance(0);
    EXPECT_EQ(tape.newest().tick, 40u);
    EXPECT_DOUBLE_EQ(tape.behind(), 1.25);
    for (int i = 0; i < 60; ++i) tape.advance(0.1f);
    EXPECT_DOUBLE_EQ(tape.behind(), 0);  // nothing more arrives
}

}  // namespace
}  // namespace qv_show
