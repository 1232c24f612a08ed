#include "qv_sim/game/laid.hpp"

#include <gtest/gtest.h>

#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::sim {
namespace {

TEST(Effects, MultiplyRenewAndEndInTheirTick) {
    auto sim = small_match(3);
    game::apply_effect(sim, 1, 0, EffectKind::speed, 0.3f, 10);
    game::apply_effect(sim, 1, 0, EffectKind::speed, 0.5f, 20);  // renews the first
    game::apply_effect(sim, 2, 0, EffectKind::speed, 0.8f, 30);
    game::apply_effect(sim, 0, 0, EffectKind::harm, 0, qv_base::never);
    EXPECT_FLOAT_EQ(game::factors_of(sim, 0).speed, 0.4f);
    idle(sim, 19);
    EXPECT_FLOAT_EQ(game::factors_of(sim, 0).speed, 0.4f);
    idle(sim, 1);
    EXPECT_FLOAT_EQ(game::factors_of(sim, 0).speed, 0.8f);
    idle(sim, 10);
    EXPECT_EQ(game::factors_of(sim, 0).speed, 1);
    EXPECT_TRUE(game::has_effect(sim, 0, EffectKind::harm));
    EXPECT_EQ(sim.laid->earliest_end, qv_base::never);
    game::remove_effects(sim, 0, 0, EffectKind::harm);
    EXPECT_EQ(game::factors_of(sim, 0), Factors{});
}

TEST(Marks, TakeThePlaceOfEarlierOnes) {
    Laid laid;
    const Mark mark{.seen = {1}, .seers = {0}, .end = 50, .fighter = 0, .kind = MarkKind::health};
    game::put_mark(laid, mark);
    game::put_mark(laid, {.seen = {2}, .seers = {0}, .end = 60, .fighter = 0, .kind = MarkKind::through_walls});
    EXPECT_EQ(laid.marks.size(), 2u);
    EXPECT_EQ(laid.earliest_end, 50u);
    game::put_mark(laid, {.seen = {2}, .end = 70, .fighter = 0, .kind = MarkKind::health});  // nobody sees it
    EXPECT_EQ(laid.marks.size(), 1u);
}

TEST(Laid, ForgetsThoseWhoLeft) {
    auto sim = small_match(3);
    auto& laid = *sim.laid;
    game::apply_effect(sim, 0, 1, EffectKind::rooted, 0, 100);
    game::put_mark(laid, {.seen = {1}, .seers = {0}, .end = 50, .fighter = 0});
    game::lay(laid, Tangle{.members = {1, 2}, .end = 50, .owner = 0});
    game::lay(laid, Link{.owner = 0, .target = 1, .end = 50});
    laid.helpers = {{.owner = 1}, {.owner = 2, .target = 1}};
    game::forget_fighter(laid, 1);
    EXPECT_TRUE(laid.effects.empty() && laid.marks.empty() && laid.links.empty());
    EXPECT_EQ(game::factors_of(sim, 1), Factors{});
    EXPECT_EQ(laid.tangles.at(0).members, FighterSet{2});
    ASSERT_EQ(laid.helpers.size(), 1u);
    EXPECT_FALSE(laid.helpers[0].target);
}

}  // namespace
}  // namespace qv_sim::sim
