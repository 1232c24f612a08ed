#include <gtest/gtest.h>

#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::sim {
namespace {

TEST(Wave, LastsUntilTheHandsAreNeeded) {
    struct Case {
        const char* what;
        Command then;
        bool goes_on = false;
    };
    for (const auto& [what, then, goes_on] : {
             Case{"nothing", {}, true},
             Case{"walking", {.wish = {0, 1}}, true},
             Case{"a shot", {.fire = true}},
             Case{"a grenade", {.grenade = true}},
             Case{"the shield", {.use_ability = true}},
             Case{"another weapon", {.weapon = 1}},
         }) {
        auto sim = small_match(2);
        auto& fighter = sim.fighters[0];
        fighter.ability = config::Ability::Shield;
        fighter.grenades = 1;
        act(sim, 0, {.wave = true});
        EXPECT_EQ(fighter.wave_left, 90);
        act(sim, 0, then);
        EXPECT_EQ(fighter.wave_left, goes_on ? 89 : 0) << what;
        EXPECT_EQ(events_of<Waved>(sim).size(), 1u);
    }
}

TEST(Wave, DoesNotStartWithFullHands) {
    auto sim = small_match(2);
    sim.fighters[0].reload_left = 20;
    act(sim, 0, {.wave = true});
    EXPECT_EQ(sim.fighters[0].wave_left, 0);
}

}  // namespace
}  // namespace qv_sim::sim
