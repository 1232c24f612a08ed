#include "qv_base/bits.hpp"

#include <gtest/gtest.h>
#include <vector>

namespace qv_base {

TEST(BitSet, IsASetWalkedInOrder) {
    BitSet<640> rooms{599, 0, 64, 63};
    EXPECT_EQ(std::vector(rooms.begin(), rooms.end()), (std::vector<std::uint16_t>{0, 63, 64, 599}));
    rooms.remove(64);
    EXPECT_EQ(rooms, (BitSet<640>{0, 63, 599}));
    EXPECT_EQ(rooms.size(), 3u);
    EXPECT_EQ(rooms - BitSet<640>{0}, (BitSet<640>{63, 599}));
    EXPECT_TRUE(rooms.contains({63}));
    EXPECT_FALSE(rooms.intersects({64}));
    EXPECT_THROW(rooms.add(640), InvariantBroken);
    EXPECT_EQ(BitSet<640>::from_bytes(rooms.bytes()), rooms);

    const BitSet<256> none;
    EXPECT_TRUE(none.empty());
    EXPECT_EQ(none.begin(), none.end());
}

}  // namespace qv_base
