#include "engine/window/window.hpp"

#include <SDL.h>
#include <X11/Xlib.h>
#include <algorithm>
#include <array>
#include <csignal>
#include <string_view>
#include <thread>
#include <unistd.h>

#include "engine/window/pads.hpp"
#include "qv_base/log.hpp"
#include "qv_base/program.hpp"

namespace engine::window {

namespace {

constexpr qv_base::Log log{"engine::window"};

std::optional<Button> button_of(std::uint8_t number) {
    switch (number) {
        case SDL_BUTTON_LEFT: return Button::left;
        case SDL_BUTTON_RIGHT: return Button::right;
        case SDL_BUTTON_MIDDLE: return Button::middle;
        case SDL_BUTTON_X1: return Button::back;
        case SDL_BUTTON_X2: return Button::forward;
        default: return {};
    }
}

std::optional<Touch::Stage> stage_of(std::uint32_t event) {
    switch (event) {
        case SDL_FINGERDOWN: return Touch::Stage::began;
        case SDL_FINGERMOTION: return Touch::Stage::moved;
        case SDL_FINGERUP: return Touch::Stage::ended;
        default: return {};
    }
}

// The back key of phones and browsers acts as Escape.
std::size_t key_of(SDL_Scancode code) { return code == SDL_SCANCODE_AC_BACK ? SDL_SCANCODE_ESCAPE : code; }

// `size`: of the window in pixels; `pixels`: for each unit of the event's coordinates.
void read(const SDL_Event& event, Input& input, Vec2 size, float pixels) {
    if (auto stage = stage_of(event.type)) {
        const SDL_TouchFingerEvent& finger = event.tfinger;
        input.touches.push_back(
            {static_cast<std::uint64_t>(finger.fingerId), *stage, {finger.x * size.x, finger.y * size.y}});
        return;
    }
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            input.keys.set(key_of(event.key.keysym.scancode), event.type == SDL_KEYDOWN);
            if (event.type == SDL_KEYDOWN && event.key.keysym.scancode == SDL_SCANCODE_BACKSPACE) input.text += '\b';
            break;
        case SDL_TEXTINPUT: input.text += event.text.text; break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (auto button = button_of(event.button.button))
                input.buttons.set(static_cast<std::size_t>(*button), event.type == SDL_MOUSEBUTTONDOWN);
            break;
        case SDL_MOUSEMOTION: {
            input.motion =
                input.motion + Vec2{static_cast<float>(event.motion.xrel), static_cast<float>(event.motion.yrel)};
            const Vec2 place = Vec2{static_cast<float>(event.motion.x), static_cast<float>(event.motion.y)} * pixels;
            // A window that changes its size reports a pointer at rest, too.
            if (input.pointer != place) input.pointer_moved = true;
            input.pointer = place;
            break;
        }
        case SDL_MOUSEWHEEL: input.wheel += event.wheel.preciseY; break;
        default: break;
    }
}

// Sticks don't count: worn ones may report motion for ever.
bool has_press(const Input& input) {
    return input.keys.pressed.any() || input.buttons.pressed.any() || !input.touches.empty() ||
           std::ranges::any_of(input.pads, [](const Pad& pad) { return pad.buttons.pressed.any(); });
}

// Without a display SDL draws into memory, where nobody can see the program or close it. That is only for those who ask
// for it, by SDL_VIDEODRIVER.
bool is_invisible() {
    std::string_view driver = SDL_GetCurrentVideoDriver();
    return SDL_getenv("SDL_VIDEODRIVER") == nullptr &&
           (driver == "offscreen" || driver == "dummy" || driver == "evdev");
}

// Xlib's own handler ends the program at the first error, and SDL causes dozens when it asks for a screen that the
// desktop has switched off.
int log_x_error(Display* display, XErrorEvent* error) {
    static std::pair<int, int> last;
    const std::pair<int, int> request{error->request_code, error->minor_code};
    if (std::exchange(last, request) == request) return 0;
    std::array<char, 200> text{};
    XGetErrorText(display, error->error_code, text.data(), static_cast<int>(text.size()));
    log.error("window: X refuses request {}.{}: {}", request.first, request.second, text.data());
    return 0;
}

void close(SDL_Window* window) {
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

}  // namespace

Window::Window(SDL_Window* handle) : handle_(handle, close) { read_size(); }

std::expected<Window, std::string> Window::open(const WindowOptions& wish) {
    SDL_SetHint(SDL_HINT_APP_NAME, wish.application.c_str());
    SDL_setenv("SDL_VIDEO_X11_WMCLASS", wish.application.c_str(), 0);
    SDL_setenv("SDL_VIDEO_WAYLAND_WMCLASS", wish.application.c_str(), 0);
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");  // Xlib ends the program if GLX finds no driver
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return std::unexpected(SDL_GetError());
    XSetErrorHandler(log_x_error);
    if (is_invisible()) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return std::unexpected("there is no display");
    }
    auto flags =
        static_cast<std::uint32_t>(wish.flags) | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
    SDL_Window* handle = SDL_CreateWindow(wish.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                          static_cast<int>(wish.width), static_cast<int>(wish.height), flags);
    if (handle == nullptr) {
        std::string error = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return std::unexpected(error);
    }
    SDL_StopTextInput();
    // Errors are ignored: the game can be played without a pad.
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    return Window(handle);
}

void Window::read_size() {
    int w = 0, h = 0;
    SDL_GetWindowSizeInPixels(handle(), &w, &h);
    width = static_cast<std::uint32_t>(std::max(w, 0));
    height = static_cast<std::uint32_t>(std::max(h, 0));
    std::uint32_t flags = SDL_GetWindowFlags(handle());
    minimised = (flags & SDL_WINDOW_MINIMIZED) != 0 || width == 0 || height == 0;
    focused = (flags & SDL_WINDOW_INPUT_FOCUS) != 0;
}

void Window::poll_events(Input& input) {
    input.next_frame();
    // Events use the desktop's coordinates, which may be coarser than pixels.
    int w = 0;
    SDL_GetWindowSize(handle(), &w, nullptr);
    float pixels = w > 0 ? static_cast<float>(width) / static_cast<float>(w) : 1;
    Vec2 size{static_cast<float>(width), static_cast<float>(height)};
    SDL_Event event;
    while (SDL_PollEvent(&event) != 0) {
        read(event, input, size, pixels);
        read_pads(event, input.pads);
        if (event.type == SDL_QUIT) closed = true;
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE) closed = true;
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_LEAVE) input.pointer.reset();
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
            input.keys.release_all();
            input.buttons.release_all();
            for (Pad& pad : input.pads) pad.buttons.release_all();
        }
    }
    if (has_press(input)) last_press = std::chrono::steady_clock::now();
    read_size();
}

void Window::show() { SDL_ShowWindow(handle()); }

void Window::set_mode(Mode mode) {
    // Wayland allows no change of mode; SDL's emulation fills only a part of a scaled screen.
    const bool fills = mode == Mode::borderless || SDL_GetCurrentVideoDriver() == std::string_view("wayland");
    std::uint32_t flags = mode == Mode::window ? 0 : fills ? SDL_WINDOW_FULLSCREEN_DESKTOP : SDL_WINDOW_FULLSCREEN;
    // Otherwise the screen switches to the mode nearest to the window's size, and everything on it is blurred.
    SDL_DisplayMode desktop{};
    const int screen = SDL_GetWindowDisplayIndex(handle());
    if (screen >= 0 && SDL_GetDesktopDisplayMode(screen, &desktop) == 0) SDL_SetWindowDisplayMode(handle(), &desktop);
    SDL_SetWindowFullscreen(handle(), flags);
    read_size();
}

void Window::hold_pointer(bool held) {
    SDL_SetWindowMouseGrab(handle(), held ? SDL_TRUE : SDL_FALSE);
    SDL_SetRelativeMouseMode(held ? SDL_TRUE : SDL_FALSE);
}

void Window::set_text_input(bool wanted) { wanted ? SDL_StartTextInput() : SDL_StopTextInput(); }

void Window::keep_screen_on(bool wanted) const { wanted ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }

float Window::pixels_per_inch() const {
    float inch = 0;
    const int screen = SDL_GetWindowDisplayIndex(handle());
    return screen >= 0 && SDL_GetDisplayDPI(screen, &inch, nullptr, nullptr) == 0 ? inch : 0;
}

namespace {

void listen_to_window(const ecs::View& view) {
    auto window = view.write<Window>();
    auto input = view.write<Input>();
    if (!window || !input) return;
    window->edit().poll_events(input->edit());
    if ((*window)->closed) app::ask_to_exit(view, 0);
    // Frames of a minimised window are never presented, so nothing else limits their rate.
    if ((*window)->minimised) std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

// Message boxes don't wrap long lines.
std::string broken_into_lines(std::string text) {
    constexpr std::size_t longest = 80;
    std::size_t start = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == ' ' && i - start > longest) text[i] = '\n';
        if (text[i] == '\n') start = i + 1;
    }
    return text;
}

}  // namespace

void show_message(const std::string& title, const std::string& text) {
    if (::fork() != 0) return;
    ::setsid();
    // The box can be ended by signals, like any program.
    for (int signal = 1; signal < NSIG; ++signal) ::signal(signal, SIG_DFL);
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    // Nobody should wait for a pipe or a lock that the box inherited.
    ::close_range(0, ~0U, 0);
    qv_base::open_standard_files();
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), broken_into_lines(text).c_str(), nullptr);
    ::_exit(0);
}

void add_window(app::App& app, Window window) {
    app.world.insert(std::move(window));
    app.world.insert(Input{});
    app.add<listen_to_window>(app::Phase::input);
}

}  // namespace engine::window
