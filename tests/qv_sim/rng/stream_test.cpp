#include "qv_sim/rng/stream.hpp"

#include <array>
#include <gtest/gtest.h>
#include <vector>

namespace qv_sim::rng {

TEST(Stream, GivesTheSameNumbersEverywhere) {
    auto stream = Stream::from_seed(7, 1);
    EXPECT_EQ(stream.next_u64(), 0x376CCD46207B68A4u);
    EXPECT_EQ(stream.next_u64(), 0xF42161EB0E64C0FAu);
    EXPECT_EQ(stream.next_u64(), 0xAF5DBB83619F69E1u);
    EXPECT_EQ(Stream::seeded(7, 3, 4).next_u64(), 0x03DAD9A01063555Eu);
    EXPECT_EQ(Stream::keyed(7, 5, 3 * 256 + 4).next_u64(), 0x03DAD9A01063555Eu);
    EXPECT_EQ(Stream::from_seed(7, 1).unit(), 0.21650391817092896f);
}

TEST(Stream, DrawsBelowABoundWithoutBias) {
    // Almost a third of the words are rejected for this bound: here, twelve steps give six numbers.
    auto stream = Stream::from_seed(7, 1);
    std::vector<std::uint32_t> drawn;
    for (int i = 0; i < 6; ++i) drawn.push_back(stream.below(3'000'000'000));
    EXPECT_EQ(drawn,
              (std::vector<std::uint32_t>{649511803, 2055071981, 2386919312, 2593397515, 2866050468, 703443666}));

    stream = Stream::from_seed(7, 1);
    EXPECT_EQ(stream.below(1), 0u);
    EXPECT_EQ(stream.range(0.5f, 0.5f), 0.5f);
    EXPECT_EQ(stream.next_u64(), 0xAF5DBB83619F69E1u) << "a draw from a single value takes a step, too";
}

TEST(Stream, StopsAtAnEmptyChoice) {
    auto stream = Stream::from_seed(7, 1);
    std::array<int, 0> nothing{};
    EXPECT_THROW(stream.below(0), qv_base::InvariantBroken);
    EXPECT_THROW(stream.pick(nothing), qv_base::InvariantBroken);
}

}  // namespace qv_sim::rng
