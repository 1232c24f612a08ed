#include "qv_game/input/intent.hpp"

#include <gtest/gtest.h>

namespace qv_game {
namespace {

using engine::window::Button;
using engine::window::Input;
using engine::window::Key;
using engine::window::PadButton;
using qv_sim::sim::Command;

constexpr float walk = 0.5f;

struct Player {
    Input devices;
    Controls controls;
    Intent intent;

    void key(Key key, bool down) { devices.keys.set(static_cast<std::size_t>(key), down); }
    void button(Button button, bool down) { devices.buttons.set(static_cast<std::size_t>(button), down); }
    void pad(PadButton button, bool down, std::size_t number = 0) {
        devices.pads[number].buttons.set(static_cast<std::size_t>(button), down);
    }
    void frame() {
        read_controls(devices, 1 / 60.0f, controls);
        take(intent, controls);
        devices.next_frame();
    }
    Command tick() {
        const Command command = wanted(intent, walk, false);
        spend_presses(intent);
        return command;
    }
};

TEST(Intent, APressGoesIntoExactlyOneTick) {
    Player player;
    player.key(Key::r, true);
    player.key(Key::digit_3, true);
    player.frame();
    player.frame();  // no tick was due in the first frame
    Command first = player.tick(), second = player.tick();
    EXPECT_TRUE(first.reload);
    EXPECT_EQ(first.weapon, 3);
    EXPECT_EQ(second, Command{});
}

TEST(Intent, AClickOnAPageFiresNoShot) {
    Player player;
    player.button(Button::left, true);
    player.frame();
    player.controls = after_page(player.controls);
    player.intent = {};
    player.frame();
    EXPECT_FALSE(player.tick().fire);
    player.button(Button::left, false);
    player.frame();
    player.button(Button::left, true);
    player.frame();
    EXPECT_TRUE(player.tick().fire);
}

TEST(Intent, WhatIsHeldGoesIntoEveryTickAndATapIntoOne) {
    Player player;
    player.key(Key::w, true);
    player.key(Key::shift_left, true);
    player.key(Key::control_left, true);
    player.key(Key::space, true);
    player.key(Key::space, false);
    player.frame();
    Command first = player.tick(), second = player.tick();
    EXPECT_EQ(first.wish, (Vec2{0, 1}));
    EXPECT_TRUE(second.crouch);
    EXPECT_TRUE(first.jump);
    EXPECT_EQ(second.wish, (Vec2{0, 1}));
    EXPECT_FALSE(second.jump);

    player.key(Key::shift_left, false);
    player.key(Key::d, true);
    player.frame();
    EXPECT_NEAR(length(player.tick().wish), walk, 1e-6f) << "diagonal steps are no faster";
}

TEST(Intent, ATriggerThatIsPulledTooEarlyStillFires) {
    Player player;
    player.button(Button::left, true);
    player.button(Button::left, false);
    player.frame();
    int fires = 0;
    while (player.tick().fire) ++fires;
    EXPECT_GT(fires, 3);
    EXPECT_LT(fires, 30);
}

TEST(Intent, APadWalksRunsAimsAndFires) {
    Player player;
    player.devices.pads = {{.left = {0, -0.5f}, .right = {1, 0}}};
    player.pad(PadButton::right_trigger, true);
    player.frame();
    EXPECT_GT(player.controls.turn.x, 1);
    Command slow = player.tick();
    EXPECT_GT(slow.wish.y, 0.1f);
    EXPECT_LE(slow.wish.y, walk);
    EXPECT_TRUE(slow.fire);
    player.devices.pads.front().left = {0, -1};
    player.frame();
    EXPECT_EQ(player.tick().wish.y, 1);
    player.devices.pads.clear();
    player.frame();
    EXPECT_EQ(player.tick().wish, Vec2{}) << "a pad that was unplugged lets go";
}

TEST(Intent, AHeldTriggerFiresOnceWhileAnotherPadLiesOnTheTable) {
    Player player;
    player.devices.pads.resize(2);
    player.pad(PadButton::right_trigger, true, 0);
    int presses = 0;
    for (int i = 0; i < 10; ++i) {
        player.frame();
        presses += player.controls.pressed(Control::fire);
        EXPECT_TRUE(player.controls.held(Control::fire));
    }
    EXPECT_EQ(presses, 1);
}

TEST(Intent, ALessonIsSkippedByTwoButtonsAtOnce) {
    Player player;
    player.devices.pads.resize(1);
    for (const PadButton alone : {PadButton::left_stick, PadButton::a, PadButton::back}) {
        player.pad(alone, true);
        player.frame();
        EXPECT_FALSE(player.controls.pressed(Control::skip));
        player.pad(alone, alone == PadButton::back);
    }
    player.pad(PadButton::a, true);
    player.frame();
    EXPECT_TRUE(player.controls.pressed(Control::skip));
    EXPECT_FALSE(player.controls.pressed(Control::enter));
    player.frame();
    EXPECT_FALSE(player.controls.pressed(Control::skip));
    EXPECT_FALSE(player.controls.held(Control::jump));
}

TEST(Intent, TheViewTurnsAsAHeadDoes) {
    Intent intent;
    const Vec3 up{0, 1, 0};
    turn_view(intent, up, {90, 0});
    EXPECT_NEAR(intent.view.x, 1, 1e-5f) << "to the right";
    turn_view(intent, up, {0, 500});
    EXPECT_NEAR(intent.view.y, std::sin(85 * 3.14159265f / 180), 1e-5f);
    turn_view(intent, up, {0, -85});
    EXPECT_NEAR(intent.view.x, 1, 1e-5f) << "it comes back from straight up";
}

}  // namespace
}  // namespace qv_game
