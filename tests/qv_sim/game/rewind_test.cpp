#include "qv_sim/game/rewind.hpp"

#include <gtest/gtest.h>

#include "qv_sim/sim/rewind.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {
namespace {

TEST(Rewind, PutsTheOthersWhereTheyStood) {
    auto sim = sim::small_match(3);
    set_rewind_depth(sim, 4);
    std::vector<Vec3> places;
    for (int i = 0; i < 10; ++i) {
        act(sim, 1, {.wish = {0, 1}});
        places.push_back(sim.fighters[1].motion.position);
    }
    EXPECT_EQ(sim.rewind->filled, 4);
    sim.fighters[2].in_play = false;
    const auto now = sim.fighters;

    for (const std::uint8_t back : std::initializer_list<std::uint8_t>{1, 3, 4}) {
        rewind_to(sim, 0, back);
        EXPECT_EQ(sim.fighters[1].motion.position, places[places.size() - back]);
        EXPECT_FALSE(sim.fighters[2].in_play) << "nobody comes back to life";
        end_rewind(sim);
        EXPECT_EQ(sim.fighters[1].motion, now[1].motion);
    }
    rewind_to(sim, 1, 4);
    EXPECT_EQ(sim.fighters[1].motion, now[1].motion) << "the shooter stays where it is";
    end_rewind(sim);
}

TEST(Rewind, NobodySeesFurtherBackThanIsRemembered) {
    for (const std::uint8_t depth : std::initializer_list<std::uint8_t>{0, 2, 255}) {
        auto sim = sim::small_match(1);
        set_rewind_depth(sim, depth);
        idle(sim, 300);
        sim.fighters[0].lag = 200;
        idle(sim, 1);
        EXPECT_EQ(sim.fighters[0].lag, std::min<int>(depth, 200));
    }
}

}  // namespace
}  // namespace qv_sim::game
