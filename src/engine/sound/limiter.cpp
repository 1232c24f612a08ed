#include "engine/sound/limiter.hpp"

#include <algorithm>
#include <cmath>

namespace engine::sound {

Limiter::Stereo Limiter::pass(const Stereo& next) {
    constexpr float let_up = 0.004f;  // per block: a third of a second from silence to full volume
    float peak = 0;
    for (const float sample : next) peak = std::max(peak, std::abs(sample));
    const float next_safe_gain = peak > top ? top / peak : 1;
    const float end = std::min({safe_gain_, next_safe_gain, gain_ + let_up});

    Stereo out = waiting_;
    for (std::size_t i = 0; i < block; ++i) {
        const float gain = gain_ + (end - gain_) * static_cast<float>(i + 1) / block;
        out[2 * i] *= gain;
        out[2 * i + 1] *= gain;
    }
    waiting_ = next;
    gain_ = end;
    safe_gain_ = next_safe_gain;
    return out;
}

}  // namespace engine::sound
