#pragma once

#include <array>
#include <cstddef>

namespace engine::sound {

// A look-ahead limiter: many voices at once would be louder than full scale. Peaks are turned down just before they
// come, and the gain recovers slowly.
class Limiter {
  public:
    static constexpr std::size_t block = 64;  // samples that it looks ahead
    static constexpr float top = 0.8912509f;  // −1 dBFS

    using Stereo = std::array<float, 2 * block>;

    // Takes the next block and returns the previous one, limited.
    Stereo pass(const Stereo& next);

  private:
    Stereo waiting_{};
    float gain_ = 1, safe_gain_ = 1;  // the current gain, and the one that the waiting block needs
};

}  // namespace engine::sound
