#include "qv_film/film.hpp"

#include <cmath>
#include <fmt/format.h>

#include "qv_sim/geom/trig.hpp"

namespace qv_film {

float degrees_of(Vec2 direction) {
    const float x = std::abs(direction.x), y = std::abs(direction.y);
    float low = 0, high = 90;
    for (int i = 0; i < 24; ++i) {
        const float middle = (low + high) / 2;
        const auto [sin, cos] = qv_sim::geom::sin_cos_deg(middle);
        (sin * x < cos * y ? low : high) = middle;
    }
    const float quarter = direction.x < 0 ? 180 - high : high;
    return direction.y < 0 ? -quarter : quarter;
}

Tick ticks_of(float seconds) {
    const auto ms = qv_base::saturate<std::uint32_t>(qv_base::round_half_away(double{seconds} * 1000));
    return ticks_of_milliseconds(ms);
}

Tick ticks_of_milliseconds(std::uint32_t milliseconds) {
    return static_cast<Tick>((std::uint64_t{milliseconds} * 60 + 500) / 1000);
}

std::uint32_t milliseconds_of(Tick tick) {
    return qv_base::saturate<std::uint32_t>((std::uint64_t{tick} * 1000 + 30) / 60);
}

std::string seconds_text(Tick tick) {
    const auto ms = milliseconds_of(tick);
    return fmt::format("{}.{:03}", ms / 1000, ms % 1000);
}

}  // namespace qv_film
