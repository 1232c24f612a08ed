#include "qv_game/film/frames.hpp"

#include <gtest/gtest.h>

namespace qv_game::film {
namespace {

using std::chrono::nanoseconds;

// The first picture shows the first moment, the last one the end, however the pictures fall between.
TEST(Frames, CoverTheWholePart) {
    struct Case {
        Frames frames;
        std::size_t count;
        nanoseconds second, last;
    };
    const Case cases[] = {
        {{.rate = 30, .from = 60, .to = 180}, 61, nanoseconds(33'333'333), nanoseconds(2'000'000'000)},
        {{.rate = 25, .to = 61}, 27, nanoseconds(40'000'000), nanoseconds(1'016'666'666)},
        {{.rate = 1000, .step = 500, .to = 90}, 4, nanoseconds(500'000'000), nanoseconds(1'500'000'000)},
        {{.rate = 1000, .step = 600'000, .to = 36'000}, 2, nanoseconds(600'000'000'000), nanoseconds(600'000'000'000)},
    };
    for (const auto& [frames, count, second, last] : cases) {
        EXPECT_EQ(frames.count(), count);
        EXPECT_EQ(frames.time(0).count(), 0);
        EXPECT_EQ(frames.time(1), second);
        EXPECT_EQ(frames.time(count - 1), last);
        EXPECT_LT(frames.time(count - 2), last);
    }
}

}  // namespace
}  // namespace qv_game::film
