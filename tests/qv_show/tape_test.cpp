#include "qv_show/tape.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {
namespace {

Sim training_match() {
    MatchSetup setup;
    setup.config = qv_sim::config::shared();
    setup.seed = 3;
    setup.mode = qv_sim::config::GameMode::BattleRoyale;
    return std::move(*Sim::with_teams(setup));
}

float metres(Vec3 a, Vec3 b) { return length(a - b); }

TEST(Tape, ALayerTurnsInThePictureWithAllThatStandsOnIt) {
    Sim sim = training_match();
    const qv_cube::Move move{.direction = 1, .axis = 1, .layer = 1};
    sim.calendar->twists = {{.move = move, .announce = 0, .warn = 0, .seal = 5, .commit = 25}};
    const std::vector<Command> nothing(sim.fighters.size());

    TapeFrame before, now, shown;
    capture(sim, {}, now);
    for (int i = 0; i < 40; ++i) {
        const auto tick = static_cast<float>(sim.tick);
        std::swap(before, now);
        sim.events.clear();
        sim.step(nothing);
        capture(sim, sim.events, now);
        blend(before, now, 0.5f, shown);
        EXPECT_EQ(shown.tick, sim.tick);
        EXPECT_EQ(shown.gap, 0.5f);
        if (tick >= 5 && tick < 24) {
            ASSERT_TRUE(shown.turning);
            EXPECT_NEAR(shown.turning->done, (tick + 0.5f - 5) / 20, 1e-5f);
        }
        // So do points of the match, before and after it turns the layer.
        catch_up(shown, sim.cube);
        for (const Fighter& fighter : sim.fighters) {
            EXPECT_LT(metres(in_picture(shown, fighter.motion.position), shown.fighters[fighter.number].feet), 0.5f)
                << "tick " << sim.tick;
        }
        // Nobody jumps when the match turns the layer at once: the picture has brought them there.
        for (std::size_t f = 0; f < now.fighters.size(); ++f) {
            const Body &old = before.fighters[f], &body = now.fighters[f];
            if (old.known && body.known && !body.teleported) {
                EXPECT_LT(metres(old.feet, body.feet), 4.5f) << "tick " << sim.tick;
            }
        }
    }
    EXPECT_FALSE(now.turning);
}

TEST(Tape, LeapsAndAppearancesAreNotBlended) {
    const auto frame = [](Tick tick, std::vector<Body> fighters) {
        TapeFrame out;
        out.tick = tick;
        out.fighters = std::move(fighters);
        return out;
    };
    const Vec3 up{0, 1, 0}, ahead{0, 0, -1};
    const TapeFrame older =
        frame(10, {{0, {0, 0, 0}, up, ahead, true}, {1, {0, 0, 0}, up, ahead, true}, {2, {0, 0, 0}, up, ahead, false}});
    const TapeFrame newer = frame(
        12, {{0, {4, 0, 0}, up, ahead, true}, {1, {4, 0, 0}, up, ahead, true, true}, {2, {4, 0, 0}, up, ahead, true}});
    TapeFrame shown;
    blend(older, newer, 0.25f, shown);
    EXPECT_EQ(shown.gap, 1.5f);
    EXPECT_EQ(shown.fighters[0].feet.x, 1);
    EXPECT_EQ(shown.fighters[1].feet.x, 4);
    EXPECT_EQ(shown.fighters[2].feet.x, 4);
    blend(older, newer, 0, shown);
    EXPECT_EQ(shown.tick, 12u);
    EXPECT_EQ(shown.gap, 2);
    EXPECT_EQ(shown.fighters[0].feet.x, 0);
    blend(newer, newer, 0.3f, shown);
    EXPECT_EQ(shown.gap, 0);
}

TEST(Tape, TheFallenRideWithTheirLayerToItsEnd) {
    const qv_cube::Move move{.direction = 0, .axis = 1, .layer = 1};
    TapeFrame frame{.shape = qv_sim::geom::make_shape(2, 20, 8)};
    const Body fallen{.feet = {3, 28, 5}, .up = {0, 1, 0}, .facing = {1, 0, 0}};
    Body upper = fallen, lower{.feet = {3, -28, 5}, .up = {0, -1, 0}, .facing = {1, 0, 0}};
    std::optional<Turning> before;
    for (const auto& turning : {std::optional(Turning{move, 0.2f}), std::optional(Turning{move, 0.7f}),
                                std::optional<Turning>{}, std::optional<Turning>{}}) {
        frame.turning = turning;
        for (Body* body : {&upper, &lower}) turn_with_layer(frame, before, *body);
        before = turning;
    }
    frame.turning = Turning{move, 1};
    EXPECT_LT(metres(upper.feet, in_picture(frame, fallen.feet)), 0.001f);
    EXPECT_LT(metres(upper.facing, {0, 0, -1}), 0.001f);
    EXPECT_EQ(lower.feet, (Vec3{3, -28, 5}));
}

}  // namespace
}  // namespace qv_show
