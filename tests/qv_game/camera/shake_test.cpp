#include "qv_game/camera/shake.hpp"

#include <gtest/gtest.h>

#include "qv_show/happened.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {
namespace {

TEST(Shake, BlastsRollThePictureTheMoreTheNearerTheyAreAndForAMoment) {
    TapeFrame frame;
    frame.shape = qv_sim::geom::make_shape(2, 20, 8);
    frame.tick = 600;
    frame.fighters.resize(2);
    frame.fighters[0].feet = {0, 28, 0};
    const auto rolled = [&](Vec3 at, Tick tick) {
        const TimedEvent blast{tick, GrenadeExploded{.point = at}};
        return std::abs(shake({&blast, 1}, frame, 0));
    };
    EXPECT_GT(rolled({1, 28, 0}, 600), 1.5f * rolled({6, 28, 0}, 600));
    EXPECT_GT(rolled({6, 28, 0}, 600), 0);
    EXPECT_EQ(rolled({18, 28, 0}, 600), 0);
    EXPECT_EQ(rolled({1, 28, 0}, 500), 0);
}

TEST(Shake, ABlowJoltsAndADripOfHealthDoesNot) {
    TapeFrame frame;
    frame.tick = 600;
    frame.fighters.resize(1);
    const auto rolled = [&](std::int32_t amount) {
        const TimedEvent harm{600, Damaged{.fighter = 0, .amount = amount}};
        return std::abs(shake({&harm, 1}, frame, 0));
    };
    EXPECT_GT(rolled(2000), rolled(200));
    EXPECT_GT(rolled(200), 0);
    EXPECT_EQ(rolled(17), 0);
}

TEST(Shake, ThoseOnALayerFeelItLockInMoreThanTheOthers) {
    TapeFrame frame;
    frame.shape = qv_sim::geom::make_shape(4, 20, 8);
    frame.tick = 600;
    frame.fighters.resize(1);
    const TimedEvent locked{600, TwistDone{.move = {.axis = 0, .layer = 0}}};
    const auto rolled = [&](float x) {
        frame.fighters[0].feet = {x, 48, 0};
        return std::abs(shake({&locked, 1}, frame, 0));
    };
    EXPECT_GT(rolled(-30), rolled(-15));
    EXPECT_GT(rolled(-15), rolled(30));
    EXPECT_GT(rolled(30), 0);
}

}  // namespace
}  // namespace qv_game
