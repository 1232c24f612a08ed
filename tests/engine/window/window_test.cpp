#include "engine/window/window.hpp"

#include <SDL.h>
#include <gtest/gtest.h>

namespace engine::window {
namespace {

std::size_t number(Key key) { return static_cast<std::size_t>(key); }

void key_event(std::uint32_t type, SDL_Scancode code) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.scancode = code;
    SDL_PushEvent(&event);
}

// SDL's dummy display, which needs no screen.
struct WindowTest : testing::Test {
    void SetUp() override { SDL_setenv("SDL_VIDEODRIVER", "dummy", 1); }
};

TEST_F(WindowTest, KeysAreNewForOneFrame) {
    Window window = Window::open({.title = "test", .application = "test", .width = 320, .height = 200}).value();
    Input input;
    window.poll_events(input);
    EXPECT_EQ(window.width, 320U);

    key_event(SDL_KEYDOWN, SDL_SCANCODE_W);
    key_event(SDL_KEYDOWN, SDL_SCANCODE_F12);
    key_event(SDL_KEYUP, SDL_SCANCODE_F12);
    window.poll_events(input);
    EXPECT_TRUE(input.keys.held[number(Key::w)] && input.keys.pressed[number(Key::w)]);
    EXPECT_TRUE(!input.keys.held[number(Key::f12)] && input.keys.pressed[number(Key::f12)] &&
                input.keys.released[number(Key::f12)]);

    window.poll_events(input);
    EXPECT_TRUE(input.keys.held[number(Key::w)] && !input.keys.pressed[number(Key::w)]);
}

TEST_F(WindowTest, APointerMayLeaveWithinTheFrameThatMovedIt) {
    Window window = Window::open({.title = "test", .application = "test"}).value();
    Input input;
    SDL_Event moved{}, left{};
    moved.type = SDL_MOUSEMOTION;
    moved.motion.x = 30;
    left.type = SDL_WINDOWEVENT;
    left.window.event = SDL_WINDOWEVENT_LEAVE;
    SDL_PushEvent(&moved);
    window.poll_events(input);
    EXPECT_EQ(input.pointer, (Vec2{30, 0}));
    SDL_PushEvent(&moved);
    SDL_PushEvent(&left);
    window.poll_events(input);
    EXPECT_FALSE(input.pointer);
    EXPECT_FALSE(input.pointer_moved) << "a window that changes its size reports a pointer at rest";
}

TEST_F(WindowTest, PadsComeAndGo) {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // no window has the focus here
    Window window = Window::open({.title = "test", .application = "test"}).value();
    Input input;
    window.poll_events(input);
    const std::size_t others = input.pads.size();  // really plugged in
    const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                 SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(device, 0) << SDL_GetError();
    window.poll_events(input);
    ASSERT_EQ(input.pads.size(), others + 1);
    const Pad& pad = input.pads.back();
    SDL_Joystick* raw = SDL_JoystickFromInstanceID(static_cast<SDL_JoystickID>(pad.number));
    SDL_JoystickSetVirtualAxis(raw, SDL_CONTROLLER_AXIS_LEFTX, 31200);
    SDL_JoystickSetVirtualAxis(raw, SDL_CONTROLLER_AXIS_LEFTY, 1200);
    SDL_JoystickSetVirtualAxis(raw, SDL_CONTROLLER_AXIS_RIGHTY, 3000);
    SDL_JoystickSetVirtualButton(raw, SDL_CONTROLLER_BUTTON_DPAD_LEFT, 1);
    window.poll_events(input);
    EXPECT_NEAR(pad.left.x, 1, 0.01f) << "a worn stick reaches its edge";
    EXPECT_EQ(pad.right, Vec2{}) << "it rests a little off the middle";
    EXPECT_TRUE(pad.held(PadButton::left) && pad.pressed(PadButton::left));
    window.poll_events(input);
    EXPECT_TRUE(pad.held(PadButton::left) && !pad.pressed(PadButton::left));

    const auto pull = [&](double way) {
        SDL_JoystickSetVirtualAxis(raw, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, static_cast<Sint16>(65535 * way - 32768));
        window.poll_events(input);
        return std::pair(pad.held(PadButton::right_trigger), pad.pressed(PadButton::right_trigger));
    };
    EXPECT_EQ(pull(0), std::pair(false, false));
    const auto last_press = window.last_press;
    EXPECT_EQ(pull(0.55), std::pair(true, true));
    EXPECT_GT(window.last_press, last_press) << "the screen stays on for a player who only shoots";
    EXPECT_EQ(pull(0.45), std::pair(true, false)) << "a shaky hand";
    EXPECT_EQ(pull(0.3), std::pair(false, false));
    SDL_JoystickDetachVirtual(device);
    window.poll_events(input);
    EXPECT_EQ(input.pads.size(), others);
}

TEST_F(WindowTest, FullscreenKeepsTheDesktopsMode) {
    Window window = Window::open({.title = "test", .application = "test", .width = 1600, .height = 1200}).value();
    SDL_DisplayMode desktop{};
    ASSERT_EQ(SDL_GetDesktopDisplayMode(0, &desktop), 0);
    window.show();
    window.set_mode(Mode::fullscreen);
    EXPECT_EQ(window.width, static_cast<std::uint32_t>(desktop.w));
}

TEST_F(WindowTest, TheProgramEndsWithItsWindow) {
    app::App app;
    add_window(app, Window::open({.title = "test", .application = "test"}).value());
    app.frame();
    EXPECT_FALSE(app.exit_code());
    SDL_Event event{};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);
    EXPECT_EQ(app.run(), 0);
}

TEST_F(WindowTest, AMissingDisplayIsReportedInTheSystemsWords) {
    SDL_setenv("SDL_VIDEODRIVER", "x11", 1);
    SDL_setenv("DISPLAY", ":987", 1);
    EXPECT_NE(Window::open({.title = "test", .application = "test"}).error(), "");
    unsetenv("SDL_VIDEODRIVER");
    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    EXPECT_EQ(Window::open({.title = "test", .application = "test"}).error(), "there is no display");
}

}  // namespace
}  // namespace engine::window
