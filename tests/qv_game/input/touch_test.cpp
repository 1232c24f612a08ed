#include "qv_game/input/touch.hpp"

#include <gtest/gtest.h>

#include "qv_game/touch/pages.hpp"

namespace qv_game {
namespace {

using engine::window::Touch;

const TouchArea wide{{30, 0, 800, 390}, {860, 390}, 2};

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

// However large the screen is, and however it is held. On a tablet, a hand lets go to reach the upper ones.
TEST(TouchLayout, EveryButtonLiesApartAndOnPhonesWithinAThumbsReach) {
    constexpr float reach = 500;
    constexpr struct {
        Vec2 pixels;
        float scale;
        bool tablet = false;
    } screens[] = {{{1280, 590}, 1.55f},        {{1334, 750}, 1.67f},        {{2400, 1080}, 2.75f},
                   {{2732, 2048}, 1.65f, true}, {{2048, 2732}, 1.65f, true}, {{1080, 2400}, 2.75f}};
    for (const auto& [pixels, scale, tablet] : screens) {
        const TouchArea area = touch_area({.scale = scale, .margin = 24}, pixels);
        const auto place = [&](std::size_t button) {
            return place_of(area, default_arrangement(area), static_cast<TouchButton>(button));
        };
        for (std::size_t i = 0; i < touch_button_count; ++i) {
            const Vec2 middle = centre(place(i));
            const Vec2 from_corner{std::min(middle.x, area.screen.x - middle.x), area.screen.y - middle.y};
            if (!tablet) EXPECT_LT(length(from_corner), reach) << i << " at " << pixels.x;
            for (std::size_t other = 0; other < i; ++other)
                EXPECT_FALSE(overlap(place(i), place(other))) << i << " and " << other << " at " << pixels.x;
        }
    }
}

// A hand or two over a match.
struct Hands {
    void touch(std::uint64_t finger, Touch::Stage stage, Vec2 at) {
        controls = {};
        controls.touches = {{finger, stage, at * 2}};
        read_touches(fingers, screen, 0.016f, controls);
    }
    void wait(float seconds) {
        controls = {};
        read_touches(fingers, screen, seconds, controls);
    }
    void tap(std::uint64_t finger, Vec2 at) {
        touch(finger, Touch::Stage::began, at);
        touch(finger, Touch::Stage::ended, at);
    }
    static Vec2 middle(TouchButton button) { return centre(place_of(wide, built_in_arrangement, button)); }

    TouchScreen screen{.area = wide, .arrangement = built_in_arrangement};
    Fingers fingers;
    Controls controls;
};

TEST(Touch, OneFingerSteersOneLooksAndOneFires) {
    Hands hands;
    const Vec2 stick = hands.middle(TouchButton::joystick), fire = hands.middle(TouchButton::fire);
    hands.touch(1, Touch::Stage::began, stick);
    hands.touch(1, Touch::Stage::moved, stick + Vec2{0, -200});
    EXPECT_EQ(hands.controls.walk, (Vec2{0, 1})) << "at its rim the stick runs";

    hands.touch(2, Touch::Stage::began, fire);
    EXPECT_TRUE(hands.controls.pressed(Control::fire));
    hands.touch(3, Touch::Stage::began, {430, 195});
    hands.touch(3, Touch::Stage::moved, {440, 185});
    EXPECT_GT(hands.controls.turn.x, 0);
    EXPECT_GT(hands.controls.turn.y, 0);
    EXPECT_EQ(hands.controls.walk, (Vec2{0, 1}));
    EXPECT_TRUE(hands.controls.held(Control::fire));
    EXPECT_EQ(hands.controls.touches.size(), 1u);

    hands.touch(2, Touch::Stage::moved, fire + Vec2{-30, 0});
    EXPECT_TRUE(hands.controls.held(Control::fire));
    EXPECT_LT(hands.controls.turn.x, 0) << "the finger that fires also aims";
    hands.touch(2, Touch::Stage::ended, fire);
    EXPECT_FALSE(hands.controls.held(Control::fire));
}

TEST(Touch, AShortTapKeepsTheScopeUntilTheNext) {
    Hands hands;
    const Vec2 scope = hands.middle(TouchButton::scope);
    hands.tap(1, scope);
    hands.wait(1);
    EXPECT_TRUE(hands.controls.held(Control::scope));
    hands.tap(1, scope);
    hands.wait(0);
    EXPECT_FALSE(hands.controls.held(Control::scope));
    hands.touch(1, Touch::Stage::began, scope);
    hands.wait(1);
    hands.touch(1, Touch::Stage::ended, scope);
    hands.wait(0);
    EXPECT_FALSE(hands.controls.held(Control::scope)) << "after a long press it ends with the finger";
}

TEST(Touch, AFingerThatStaysOnTheGrenadesAims) {
    Hands hands;
    hands.touch(1, Touch::Stage::began, hands.middle(TouchButton::grenade));
    EXPECT_TRUE(hands.controls.pressed(Control::grenade));
    EXPECT_FALSE(hands.controls.held(Control::fire));
    hands.wait(0.5f);
    EXPECT_TRUE(hands.controls.held(Control::fire));
    hands.screen.holds_weapon = true;
    hands.wait(0.1f);
    EXPECT_FALSE(hands.controls.held(Control::fire)) << "it went off in the hand";
    hands.touch(1, Touch::Stage::ended, hands.middle(TouchButton::grenade));
    EXPECT_FALSE(hands.controls.held(Control::fire));
}

TEST(Touch, AFingerThatTouchesAgainHadLeft) {
    Hands hands;
    hands.touch(1, Touch::Stage::began, hands.middle(TouchButton::fire));
    hands.touch(1, Touch::Stage::began, hands.middle(TouchButton::jump));
    EXPECT_TRUE(hands.controls.pressed(Control::jump));
    EXPECT_FALSE(hands.controls.held(Control::fire));
}

TEST(Touch, WhatIsNotThereIsNotTouched) {
    Hands hands;
    for (int tap = 0; tap < 2; ++tap) hands.tap(4, hands.middle(TouchButton::map));
    EXPECT_TRUE(hands.controls.held(Control::overview));
    hands.screen.spectating = true;
    hands.tap(1, {100, 100});
    EXPECT_FALSE(hands.controls.held(Control::overview)) << "the map hides from the player that he has died";

    hands.screen.live.reset();
    hands.tap(1, hands.middle(TouchButton::fire));
    EXPECT_FALSE(hands.controls.pressed(Control::fire));
    EXPECT_TRUE(hands.controls.pressed(Control::next_fighter));
    hands.tap(1, {100, 100});
    EXPECT_TRUE(hands.controls.pressed(Control::previous_fighter));
}

}  // namespace
}  // namespace qv_game
