#include <SDL.h>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/gpu/gpu.hpp"

namespace engine::gpu {
namespace {

// An invisible display, which ends with the test.
class HiddenDisplay {
  public:
    HiddenDisplay() {
        int number[2];
        if (pipe(number) != 0) return;
        server_ = fork();
        if (server_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            close(STDOUT_FILENO);
            close(STDERR_FILENO);
            const std::string to = std::to_string(number[1]);
            execlp("Xvfb", "Xvfb", "-displayfd", to.c_str(), "-screen", "0", "800x600x24", nullptr);
            _exit(1);
        }
        close(number[1]);
        std::string name = ":";
        for (char digit = 0; ::read(number[0], &digit, 1) == 1 && digit != '\n';) name += digit;
        close(number[0]);
        if (name == ":") return;
        setenv("DISPLAY", name.c_str(), 1);
        SDL_setenv("SDL_VIDEODRIVER", "x11", 1);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        ready = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    }
    ~HiddenDisplay() {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        if (server_ > 0) kill(server_, SIGTERM), waitpid(server_, nullptr, 0);
    }
    HiddenDisplay(const HiddenDisplay&) = delete;
    HiddenDisplay& operator=(const HiddenDisplay&) = delete;

    bool ready = false;

  private:
    pid_t server_ = -1;
};

// Without the driver's checks, a CPU in place of a card shows pictures in a way of its own.
struct WindowOnCard : testing::TestWithParam<std::tuple<Backend, bool>> {};
INSTANTIATE_TEST_SUITE_P(Backends, WindowOnCard,
                         testing::Combine(testing::Values(Backend::vulkan, Backend::opengl), testing::Bool()),
                         [](const auto& way) {
                             return std::string(name_of(std::get<0>(way.param))) +
                                    (std::get<1>(way.param) ? "_checked" : "");
                         });

TEST_P(WindowOnCard, TakesPicturesThroughResizingAndMinimising) {
    const auto [backend, checks] = GetParam();
    const HiddenDisplay display;
    if (!display.ready) GTEST_SKIP() << "no Xvfb";
    SDL_Window* window = SDL_CreateWindow("test", 0, 0, 400, 300,
                                          SDL_WINDOW_RESIZABLE | static_cast<SDL_WindowFlags>(window_flags(backend)));
    ASSERT_NE(window, nullptr) << SDL_GetError();
    const std::uint64_t before = validation_error_count();
    {
        auto device = open({.backend = backend, .window = window, .checks = checks});
        ASSERT_TRUE(device) << device.error();
        const Texture picture = (*device)->make_texture({.width = 400, .height = 300, .target = true});
        const auto show = [&] {
            SDL_PumpEvents();
            (*device)->begin({.name = "red", .colour = ColourTarget{.texture = picture, .clear = {1, 0, 0, 1}}});
            (*device)->end();
            return (*device)->submit(picture);
        };
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(show());
        SDL_SetWindowSize(window, 600, 200);
        for (int i = 0; i < 5; ++i) show();
        EXPECT_TRUE(show());
        (*device)->set_vsync(false);
        EXPECT_TRUE(show());
        SDL_MinimizeWindow(window);
        for (int i = 0; i < 3; ++i) show();
        SDL_RestoreWindow(window);
        for (int i = 0; i < 3; ++i) show();
        EXPECT_TRUE(show());
        if (backend == Backend::vulkan && !checks && (*device)->card().kind == CardKind::processor) {
            (*device)->wait();
            std::uint32_t corner = 0;
            std::memcpy(&corner, SDL_GetWindowSurface(window)->pixels, sizeof corner);
            EXPECT_EQ(corner & 0xFFFFFF, 0xFF0000u) << "red";
        }
    }
    SDL_DestroyWindow(window);
    EXPECT_EQ(validation_error_count(), before);
}

}  // namespace
}  // namespace engine::gpu
