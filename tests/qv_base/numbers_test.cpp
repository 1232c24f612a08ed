#include "qv_base/numbers.hpp"

#include <gtest/gtest.h>
#include <limits>

#include "qv_base/hash.hpp"

namespace qv_base {

TEST(Numbers, FloatsSaturateIntoIntegers) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    constexpr float inf = std::numeric_limits<float>::infinity();
    EXPECT_EQ(saturate<int>(nan), 0);
    EXPECT_EQ(saturate<int>(inf), 2147483647);
    EXPECT_EQ(saturate<int>(-inf), -2147483648);
    EXPECT_EQ(saturate<int>(2147483648.0f), 2147483647);
    EXPECT_EQ(saturate<int>(2147483646.9), 2147483646);
    EXPECT_EQ(saturate<std::uint8_t>(-0.5f), 0);
    EXPECT_EQ(saturate<std::uint8_t>(255.9f), 255);
    EXPECT_EQ(saturate<std::uint64_t>(1.0e30), std::numeric_limits<std::uint64_t>::max());
    EXPECT_EQ(saturate<std::uint16_t>(-3), 0);
    EXPECT_EQ(saturate<std::uint16_t>(70000), 65535);
}

TEST(Numbers, TicksStayAtNever) {
    EXPECT_EQ(add_ticks(never - 1, 1), never);
    EXPECT_EQ(add_ticks(never - 1, 2), never);
    EXPECT_EQ(ticks_between(5, 3), 0u);
}

TEST(Hash, GivesThePublishedValues) {
    EXPECT_EQ(mix64(splitmix_step), 0xE220A8397B1DCDAFu);  // the first output of SplitMix64 from state 0
    Fnv1a hash;
    hash.byte('a');
    EXPECT_EQ(hash.value, 0xAF63DC4C8601EC8Cu);
}

}  // namespace qv_base
