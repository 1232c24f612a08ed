#include "qv_show/sky/pattern.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace qv_show::sky {

namespace {

using engine::pi;
using engine::radians;

enum Thing : std::uint64_t { pole, hole, stars, nebulae, comet, noise, galaxies };

constexpr Vec3 nebula_tints[] = {{0.04f, 0.008f, 0.02f},
                                 {0.006f, 0.024f, 0.03f},
                                 {0.022f, 0.01f, 0.036f},
                                 {0.036f, 0.018f, 0.006f},
                                 {0.008f, 0.014f, 0.04f}};

// A part of the sky that something fills already.
struct Taken {
    Vec3 towards;
    float radius;
};

Vec3 free_direction(RandomStream& random, const std::vector<Taken>& taken, float radius) {
    constexpr float gap = radians(6);
    Vec3 towards;
    for (int tries = 0; tries < 256; ++tries) {
        towards = random.direction();
        if (std::ranges::all_of(taken, [&](const Taken& other) {
                return std::acos(std::clamp(dot(towards, other.towards), -1.0f, 1.0f)) > other.radius + radius + gap;
            }))
            break;
    }
    return towards;
}

BlackHole random_hole(RandomStream random) {
    BlackHole hole{.towards = random.direction(), .radius = radians(2.5f) * std::pow(6.4f, random.share())};
    hole.shadow = random.between(0.28f, 0.34f);
    hole.pitch = radians(random.between(64, 80));
    hole.tilt = radians(random.between(0, 30));
    if (random.share() < 0.5f) hole.tilt = -hole.tilt;
    hole.spin = random.share() < 0.5f ? -1.0f : 1.0f;
    hole.phase = random.share();
    return hole;
}

Galaxy random_galaxy(RandomStream random, float radius, const std::vector<Taken>& taken) {
    Galaxy galaxy{.radius = radius};
    const bool has_jet = random.share() < 0.35f;
    // How much of its face the galaxy shows.
    const float open = random.between(0.2f, has_jet ? 0.8f : 1.0f), across = std::sqrt(1 - open * open);
    const float turned = random.between(0, 2 * pi);
    if (has_jet) {
        galaxy.jet = Jet{.length = random.between(1.3f, 2.3f), .width = random.between(0.018f, 0.032f)};
        for (float& knot : galaxy.jet->knots) knot = random.between(0.15f, 0.9f);
    }
    galaxy.pitch = radians(random.between(11, 24));
    galaxy.phase = random.between(0, 2 * pi);
    galaxy.bulge = random.between(0.11f, 0.21f);
    galaxy.brightness = random.between(0.75f, 1);
    galaxy.warmth = random.share();
    galaxy.arms = 2 + static_cast<std::uint32_t>(random.whole() % 3);
    galaxy.seed = static_cast<std::uint32_t>(random.whole());

    // Its extent depends on how its axis leans towards the eye, but not on where it stands, which is still open.
    galaxy.towards = {0, 0, 1};
    galaxy.axis = {across, 0, open};
    galaxy.towards = free_direction(random, taken, radius * galaxy.extent());
    const Tangents t = tangents_of(galaxy.towards);
    galaxy.axis = galaxy.towards * open + (t.right * std::cos(turned) + t.up * std::sin(turned)) * across;
    return galaxy;
}

Comet random_comet(RandomStream random, const std::vector<Taken>& taken) {
    Comet comet{.radius = radians(random.between(6, 10)), .lean = radians(random.between(-20, 20))};
    const float course = random.between(0, 2 * pi);
    comet.towards = free_direction(random, taken, comet.radius);
    const Tangents t = tangents_of(comet.towards);
    comet.axis = t.right * std::cos(course) + t.up * std::sin(course);
    return comet;
}

}  // namespace

Vec3 RandomStream::direction() {
    const float z = between(-1, 1), angle = between(0, 2 * pi), flat = std::sqrt(std::max(0.0f, 1 - z * z));
    return {flat * std::cos(angle), flat * std::sin(angle), z};
}

Tangents tangents_of(Vec3 towards) {
    const Vec3 side = cross(towards, {0, 1, 0});
    const Vec3 right = length(side) > 1e-4f ? engine::normalized(side) : Vec3{1, 0, 0};
    return {right, cross(right, towards)};
}

float Galaxy::extent() const {
    const float open = dot(axis, towards);
    return jet ? std::max(1.1f, std::sqrt(std::max(0.0f, 1 - open * open)) * jet->length + 0.15f) : 1.1f;
}

Pattern pattern_of(std::uint64_t seed) {
    Pattern out{.star_seed = RandomStream(seed, Thing::stars).whole(),
                .noise_seed = static_cast<std::uint32_t>(RandomStream(seed, Thing::noise).whole()),
                .pole = RandomStream(seed, Thing::pole).direction(),
                .hole = random_hole({seed, Thing::hole})};
    std::vector<Taken> taken{{out.hole.towards, 1.25f * out.hole.radius}};

    RandomStream sizes(seed, Thing::galaxies);
    const int count = sizes.share() < 0.5f ? 3 : 2;
    float across = sizes.between(14, 26);
    for (int i = 0; i < count; ++i) {
        const Galaxy& made = out.galaxies.emplace_back(
            random_galaxy({seed, Thing::galaxies + 1 + static_cast<std::uint64_t>(i)}, radians(across / 2), taken));
        taken.push_back({made.towards, made.radius * made.extent()});
        across = std::max(6.0f, across * sizes.between(0.5f, 0.8f));
    }
    out.comet = random_comet({seed, Thing::comet}, taken);

    RandomStream random(seed, Thing::nebulae);
    out.nebulae.resize(2 + random.whole() % 3);
    for (Nebula& nebula : out.nebulae) {
        nebula = {.towards = random.direction(), .width = random.between(0.16f, 0.38f)};
        const float brightness = random.between(0.7f, 1.3f);
        nebula.colour = nebula_tints[random.whole() % std::size(nebula_tints)] * brightness;
    }
    return out;
}

std::string text_of(const Pattern& pattern) {
    return fmt::format("a black hole of {:.0f}°, {} galaxies, {} nebulae, a comet",
                       2 * pattern.hole.radius / radians(1), pattern.galaxies.size(), pattern.nebulae.size());
}

}  // namespace qv_show::sky
