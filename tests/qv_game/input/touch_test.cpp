#include "qv_game/input/touch.hpp"

#include <gtest/gtest.h>

namespace qv_game {
namespace {

using engine::window::Touch;

const TouchArea wide{{30, 0, 800, 390}, {860, 390}};

Vec2 centre(const Rect& rect) { return {rect.left + rect.width / 2, rect.top + rect.height / 2}; }

bool overlap(const Rect& a, const Rect& b) {
    return a.left < b.left + b.width && b.left < a.left + a.width && a.top < b.top + b.height &&
           b.top < a.top + a.height;
}

TEST(TouchLayout, NoButtonLeavesTheScreenOrCoversItsMiddle) {
    const Rect middle{860 * 0.4f, 390 * 0.28f, 860 * 0.2f, 390 * 0.44f};
    for (std::size_t i = 0; i < touch_button_count; ++i) {
        const auto button = static_cast<TouchButton>(i);
        for (const Vec2 wanted : {Vec2{-500, -500}, Vec2{430, 195}, Vec2{2000, 2000}}) {
            const Rect rect = fitted(wide, button, 100, wanted);
            EXPECT_GE(rect.left, 30 - 0.01f);
            EXPECT_LE(rect.left + rect.width, 830.01f);
            EXPECT_GE(rect.top, 4 - 0.01f);
            EXPECT_LE(rect.top + rect.height, 386.01f);
            EXPECT_FALSE(
                overlap(rect, {middle.left + 0.01f, middle.top + 0.01f, middle.width - 0.02f, middle.height - 0.02f}))
                << i;
        }
    }
    EXPECT_FLOAT_EQ(fitted(wide, TouchButton::fire, 10, {700, 300}).width, 60);
    EXPECT_FLOAT_EQ(fitted(wide, TouchButton::map, 200, {100, 100}).height, 201);
}

TEST(Touch, AFingerBelongsToTheButtonThatItBeganOn) {
    Fingers fingers;
    Controls controls;
    const auto touch = [&](std::uint64_t finger, Touch::Stage stage, Vec2 at) {
        controls = {};
        controls.touches = {{finger, stage, at * 2}};
        read_touches(fingers, wide, built_in_arrangement, 2, 0.016f, controls);
    };
    const Vec2 stick = centre(place_of(wide, built_in_arrangement, TouchButton::joystick));
    touch(1, Touch::Stage::began, stick);
    touch(1, Touch::Stage::moved, stick + Vec2{0, -200});
    EXPECT_EQ(controls.walk, (Vec2{0, 1})) << "at its ring the stick runs";

    const Vec2 fire = centre(place_of(wide, built_in_arrangement, TouchButton::fire));
    touch(2, Touch::Stage::began, fire);
    EXPECT_TRUE(controls.pressed(Control::fire));
    touch(2, Touch::Stage::moved, fire + Vec2{-300, 0});
    EXPECT_TRUE(controls.held(Control::fire));
    EXPECT_EQ(controls.turn, Vec2{});
    touch(2, Touch::Stage::ended, fire);
    EXPECT_FALSE(controls.held(Control::fire));

    touch(3, Touch::Stage::began, {430, 195});
    touch(3, Touch::Stage::moved, {440, 185});
    EXPECT_GT(controls.turn.x, 0);
    EXPECT_GT(controls.turn.y, 0);
    EXPECT_EQ(controls.touches.size(), 1u);

    const Vec2 map = centre(place_of(wide, built_in_arrangement, TouchButton::map));
    for (int tap = 0; tap < 2; ++tap) {
        touch(4, Touch::Stage::began, map);
        touch(4, Touch::Stage::ended, map);
    }
    EXPECT_TRUE(controls.held(Control::overview));
}

}  // namespace
}  // namespace qv_game
