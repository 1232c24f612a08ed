#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <utility>

namespace qv_base {

// Match time counts in ticks of 1/60 s. A sum never wraps: it stays at `never`.
using Tick = std::uint32_t;
inline constexpr Tick never = std::numeric_limits<Tick>::max();

constexpr Tick add_ticks(Tick a, Tick b) { return a > never - b ? never : a + b; }
constexpr Tick ticks_between(Tick from, Tick to) { return to > from ? to - from : 0; }

// Rounds to the nearest whole number, halves away from zero.
inline float round_half_away(float x) { return std::round(x); }
inline double round_half_away(double x) { return std::round(x); }

// The nearest value that `To` holds, fractions cut off; NaN gives 0.
template <class To, class From>
constexpr To saturate(From x) {
    static_assert(std::is_integral_v<To>);
    if constexpr (std::is_floating_point_v<From>) {
        if (!(x == x)) return 0;
        // Both bounds are powers of two, so they are exact in every float type.
        constexpr From above = static_cast<From>(std::numeric_limits<To>::max() / 2 + 1) * 2;
        constexpr From lowest = static_cast<From>(std::numeric_limits<To>::min());
        if (x >= above) return std::numeric_limits<To>::max();
        if (x <= lowest) return std::numeric_limits<To>::min();
        return static_cast<To>(x);
    } else {
        if (std::cmp_greater(x, std::numeric_limits<To>::max())) return std::numeric_limits<To>::max();
        if (std::cmp_less(x, std::numeric_limits<To>::min())) return std::numeric_limits<To>::min();
        return static_cast<To>(x);
    }
}

// The smaller and the larger number; a NaN loses against any number.
inline float min_number(float a, float b) { return std::fmin(a, b); }
inline float max_number(float a, float b) { return std::fmax(a, b); }

}  // namespace qv_base
