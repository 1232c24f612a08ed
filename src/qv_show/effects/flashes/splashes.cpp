#include "qv_show/effects/flashes/splashes.hpp"

#include <cmath>

#include "qv_base/hash.hpp"
#include "qv_show/share.hpp"

namespace qv_show::effects {

namespace {

constexpr Vec3 foam{0.5f, 0.9f, 1.2f};
constexpr std::uint32_t drops = 7;
constexpr float slowest = 1.2f, fastest = 2.8f, gravity = 9.8f;  // metres and seconds

float random(std::uint32_t seed, std::uint32_t key) {
    return random_share((std::uint64_t{seed} << 32 | key) + qv_base::splitmix_step);
}

}  // namespace

void add_splash(const Splash& splash, Glows& glows) {
    const float grown = splash.age / (splash_ticks * splash.force);
    if (grown < 1)
        glows.hoop(splash.at + splash.up * 0.04f, splash.up, (0.4f + grown) * 0.6f * splash.force,
                   foam * (0.8f * (1 - grown)));

    const float jet = 1 - std::min(splash.age / 16, 1.0f), high = 0.9f * (splash.force - 1);
    if (high > 0 && jet > 0)
        glows.spike(splash.at, splash.at + splash.up * (high * (1.2f - jet * jet)), 0.07f, foam * (2 * jet));

    const Vec3 aside = std::abs(splash.up.x) < 0.7f ? Vec3{1, 0, 0} : Vec3{0, 1, 0};
    const Vec3 side = engine::normalized(cross(splash.up, aside)), ahead = cross(splash.up, side);
    const float seconds = splash.age / 60;
    const auto count = static_cast<std::uint32_t>(static_cast<float>(drops) * splash.force);
    for (std::uint32_t i = 0; i < count; ++i) {
        const float angle = 2 * engine::pi * random(splash.seed, 4 * i);
        const float speed = (slowest + (fastest - slowest) * random(splash.seed, 4 * i + 1)) * splash.force;
        const Vec3 out = side * std::cos(angle) + ahead * std::sin(angle);
        const float height = speed * seconds - gravity / 2 * seconds * seconds;
        if (height < 0) continue;
        const Vec3 at = splash.at + out * (0.1f + 0.3f * speed * seconds) + splash.up * height;
        const Vec3 way = out * (0.3f * speed) + splash.up * (speed - gravity * seconds);
        const float size = 0.02f + 0.015f * random(splash.seed, 4 * i + 2);
        glows.spike(at, at - way * 0.03f, size, foam * 1.5f);
        glows.haze(at, 2.5f * size, foam);
    }
}

}  // namespace qv_show::effects
