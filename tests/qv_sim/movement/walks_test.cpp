#include "qv_sim/movement/walks.hpp"

#include <gtest/gtest.h>

namespace qv_sim::movement {

// bench/qv_sim/walks.cpp takes many more.
TEST(Walks, NeverLeaveTheFloorOrEnterASolid) {
    for (const int size : {2, 3, 10}) {
        const auto arena = arena::cluttered_arena(size, 1);
        Walk worst;
        for (std::uint64_t seed = 0; seed < 100; ++seed) worst.worsen(random_walk(*arena, seed, 1000));
        EXPECT_TRUE(worst.finite);
        EXPECT_TRUE(worst.stays_outside);
        EXPECT_LT(worst.sunk, 1e-4f);
        EXPECT_LT(worst.overlap, 0.011f);
    }
}

}  // namespace qv_sim::movement
