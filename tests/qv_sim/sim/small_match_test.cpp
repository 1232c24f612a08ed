#include "qv_sim/sim/small_match.hpp"

#include <gtest/gtest.h>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/digest.hpp"

namespace qv_sim::sim {
namespace {

TEST(SmallMatch, FightersStandInTheirRooms) {
    auto sim = small_match(24);
    for (const auto& fighter : sim.fighters) {
        EXPECT_EQ(arena::room_under(site(sim), fighter.motion.position), Room(fighter.number.index()));
        EXPECT_FLOAT_EQ(length(fighter.motion.facing), 1);
        EXPECT_TRUE(arena::can_stand(site(sim), fighter.motion.position, game::body(sim, fighter)));
    }
}

TEST(SmallMatch, GoesOnAlikeWithItsCopy) {
    auto sim = small_match(4);
    auto copy = sim;
    idle(sim, 100);
    idle(copy, 100);
    EXPECT_EQ(state::first_difference(sim, copy), "");
    EXPECT_EQ(sim.tick, 100u);
}

}  // namespace
}  // namespace qv_sim::sim
