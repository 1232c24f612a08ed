#include "qv_show/poster/views.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show::poster {

namespace {

// Metres along the fighter's look, its up and its right hand.
struct Preset {
    float target_ahead, target_up, ahead, up, side;
    float degrees;
};
constexpr Preset presets[] = {
    {0.45f, 0.95f, 3.1f, 1.35f, 0.8f, 45},
    {0, 0, 6.8f, 4.3f, -0.5f, 50},
    {1.3f, 0.18f, 3.2f, 1.3f, 0.3f, 40},
    {0, 0.85f, 4.3f, 1.2f, 0.7f, 40},
};

}  // namespace

Eye of_cube(float aspect, float cube_radius) {
    const float angle = engine::radians(30);
    const Vec3 from = engine::normalized(Vec3{0.75f, 0.62f, 1});
    constexpr float margin = 1.15f;
    const float away = margin * cube_radius / (std::sin(angle / 2) * std::min(aspect, 1.0f));
    return {.place = engine::looking_at(from * away, {}), .angle = angle, .mode = CameraMode::orbit, .outside = 1};
}

Eye of_fighter(const Body& fighter, Stand stand) {
    const Preset& preset = presets[static_cast<std::size_t>(stand)];
    const Vec3 up = fighter.up;
    const Vec3 ahead = engine::normalized(fighter.facing - up * dot(fighter.facing, up));
    const Vec3 eye = fighter.feet + ahead * preset.ahead + up * preset.up + cross(ahead, up) * preset.side;
    const Vec3 target = fighter.feet + ahead * preset.target_ahead + up * preset.target_up;
    return {.place = engine::looking_at(eye, target, up), .angle = engine::radians(preset.degrees)};
}

}  // namespace qv_show::poster
