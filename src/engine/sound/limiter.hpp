#pragma once

#include <array>
#include <cstddef>

namespace engine::sound {

// Many voices at once are louder than a device can be. What would go over the top is turned down just before it comes
// and let up again slowly.
class Limiter {
  public:
    static constexpr std::size_t block = 64;  // samples that it looks ahead
    static constexpr float top = 0.8912509f;  // −1 dBFS

    using Stereo = std::array<float, 2 * block>;

    // Takes the next block and gives the one before it.
    Stereo pass(const Stereo& next);

  private:
    Stereo waiting_{};
    float gain_ = 1, bearable_ = 1;  // now; what the waiting block needs
};

}  // namespace engine::sound
