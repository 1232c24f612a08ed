#include "qv_base/id.hpp"

#include <concepts>
#include <fmt/core.h>
#include <gtest/gtest.h>
#include <vector>

#include "qv_base/bits.hpp"

namespace qv_base {
namespace {

using Horse = Id<struct NumberedHorse, std::uint8_t>;
using Rider = Id<struct NumberedRider, std::uint16_t>;

static_assert(!std::equality_comparable_with<Horse, Rider> && !std::convertible_to<Rider, Horse>);
static_assert(!std::constructible_from<Horse, Rider>);

TEST(Id, IndexesComparesAndCounts) {
    const std::vector speeds{10, 20, 30};
    const Horse horse = 2;
    EXPECT_EQ(speeds[horse], 30);
    EXPECT_TRUE(horse < speeds.size() && horse == 2 && horse > Horse(std::size_t{1}));
    EXPECT_EQ(fmt::format("horse {}", horse), "horse 2");
}

TEST(Id, GivesItsKindBackFromASet) {
    const BitSet<64, Rider> riders{7, 3};
    const std::vector<Rider> found(riders.begin(), riders.end());
    EXPECT_EQ(found, (std::vector<Rider>{3, 7}));
    EXPECT_TRUE(riders.has(7));
}

}  // namespace
}  // namespace qv_base
