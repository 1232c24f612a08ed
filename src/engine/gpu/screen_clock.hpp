#pragma once

#include <chrono>

#include "engine/pacing.hpp"

struct SDL_Window;

namespace engine::gpu {

// Refreshes a second of the screen that the window is on; 0: not known.
double screen_rate(SDL_Window* window);

// Shows pictures as often as the screen does, by a clock of our own, where nobody can wait for the screen itself.
class ScreenClock {
  public:
    explicit ScreenClock(SDL_Window* window) : window_(window) {}

    // Under Wayland the screen would stop whoever waits for it as long as his window is hidden.
    static bool is_needed();

    void wait();
    std::chrono::nanoseconds left() const { return pacing_.left(); }  // until `wait` would return

  private:
    SDL_Window* window_;
    Pacing pacing_;
};

}  // namespace engine::gpu
