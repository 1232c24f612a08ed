#include "qv_show/haze.hpp"

#include <algorithm>

namespace qv_show {

std::optional<engine::render::Haze> haze_of(const Quality& quality, const Eye& eye) {
    return quality.fog && eye.outside <= 0 ? std::optional(engine::render::Haze{}) : std::nullopt;
}

float haze_visibility(const std::optional<engine::render::Haze>& haze, const Eye& eye, engine::Vec3 at) {
    if (!haze) return 1;
    const float metres = distance(at, eye.place.translation);
    return std::clamp((haze->end - metres) / (haze->end - haze->start), 0.0f, 1.0f);
}

}  // namespace qv_show
