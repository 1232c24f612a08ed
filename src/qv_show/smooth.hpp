#pragma once

#include <algorithm>

namespace qv_show {

// Smoothstep: goes from 0 to 1 like `share`, but eases in and out.
constexpr float smooth(float share) {
    const float t = std::clamp(share, 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}
// 0 at `from`, 1 at `to`, whichever is greater.
constexpr float smooth(float from, float to, float at) { return smooth((at - from) / (to - from)); }

}  // namespace qv_show
