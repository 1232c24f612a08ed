#include "engine/pacing.hpp"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Pacing, HoldsFramesBackToTheirLimit) {
    using std::chrono::steady_clock;
    auto start = steady_clock::now();
    Pacing pacing;
    for (int i = 0; i < 11; ++i) pacing.wait(200);
    EXPECT_GE(steady_clock::now() - start, std::chrono::milliseconds(50));
    start = steady_clock::now();
    for (int i = 0; i < 12'000; ++i) pacing.wait(0);
    EXPECT_LT(steady_clock::now() - start, std::chrono::minutes(1)) << "the earlier limit is forgotten";
}

}  // namespace
}  // namespace engine
