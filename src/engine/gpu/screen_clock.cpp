#include "engine/gpu/screen_clock.hpp"

#include <SDL.h>
#include <algorithm>
#include <string_view>

namespace engine::gpu {

double screen_rate(SDL_Window* window) {
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(window), 0), &mode);
    return std::max(mode.refresh_rate, 0);
}

bool ScreenClock::is_needed() { return SDL_GetCurrentVideoDriver() == std::string_view("wayland"); }

void ScreenClock::wait() {
    const double rate = screen_rate(window_);
    pacing_.wait(rate > 0 ? rate : 60);
}

}  // namespace engine::gpu
