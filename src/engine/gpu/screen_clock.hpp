#pragma once

#include <chrono>

#include "engine/pacing.hpp"

struct SDL_Window;

namespace engine::gpu {

// The refresh rate in Hz of the screen that the window is on; 0: unknown.
double screen_rate(SDL_Window* window);

// Paces frames at the screen's refresh rate by a clock of our own, where waiting for the screen itself is no option.
class ScreenClock {
  public:
    explicit ScreenClock(SDL_Window* window) : window_(window) {}

    // Under Wayland, V-sync blocks for as long as the window is hidden.
    static bool is_needed();

    void wait();
    std::chrono::nanoseconds left() const { return pacing_.left(); }  // until `wait` would return

  private:
    SDL_Window* window_;
    Pacing pacing_;
};

}  // namespace engine::gpu
