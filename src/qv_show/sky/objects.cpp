#include "qv_show/sky/objects.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "brenic_api/image.hpp"
#include "qv_show/sky/noise.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::sky {

namespace {

constexpr float squared(float x) { return x * x; }
Vec3 mixed(Vec3 a, Vec3 b, float t) { return a * (1 - t) + b * t; }

}  // namespace

// ---- galaxies

GalaxyLight::GalaxyLight(const Galaxy& galaxy)
    : galaxy_(galaxy),
      open_(dot(galaxy.axis, galaxy.towards)),
      edge_(std::cos(galaxy.radius * galaxy.extent())),
      along_(tangents_of(galaxy.axis).right),
      over_(tangents_of(galaxy.axis).up) {}

Vec3 GalaxyLight::towards(Vec3 direction) const {
    const float ahead = dot(direction, galaxy_.towards);
    if (ahead < edge_) return {};
    const Vec3 aside = (direction / ahead - galaxy_.towards) / std::tan(galaxy_.radius);
    Vec3 light = disc_light(aside, length(aside));
    if (galaxy_.jet) light += jet_light(aside);
    return light * galaxy_.brightness;
}

Vec3 GalaxyLight::disc_light(Vec3 aside, float seen_radius) const {
    constexpr Vec3 old_stars{1, 0.74f, 0.46f}, young_stars{0.42f, 0.62f, 1}, hot_gas{1, 0.25f, 0.42f};
    // The middle is a ball, so it is round from all sides.
    const float ball = std::exp(-2.2f * seen_radius / galaxy_.bulge);
    Vec3 light = old_stars * (0.95f * ball);

    const Vec3 place = aside - galaxy_.towards * (dot(aside, galaxy_.axis) / open_);
    const float r = length(place);
    if (r >= 1) return light;
    const float u = dot(place, along_), v = dot(place, over_);
    const Vec3 spot{u * 4, v * 4, 0};
    const float ragged = fractal_noise(spot, galaxy_.seed, 4), fine = fractal_noise(spot * 5, galaxy_.seed + 9, 3);
    const float around = std::atan2(v, u) - std::log(r + 0.02f) / std::tan(galaxy_.pitch) + galaxy_.phase;
    const float turn = static_cast<float>(galaxy_.arms) * around + 5 * (ragged - 0.5f);
    const float arm = std::pow(0.5f + 0.5f * std::cos(turn), 1.6f) * smooth(0.02f, 0.2f, r);
    const float lane =
        std::pow(0.5f + 0.5f * std::cos(turn + 1.25f), 7.0f) * smooth(0.06f, 0.2f, r) * (1 - smooth(0.6f, 0.95f, r));

    const float fading = std::exp(-r / 0.3f) * (1 - smooth(0.55f, 1, r));
    const Vec3 stars = mixed(old_stars, young_stars, smooth(0.05f, 0.45f + 0.3f * galaxy_.warmth, r));
    light += stars * (fading * (0.3f + 1.2f * arm * (0.45f + 1.1f * fine)));
    light += hot_gas * (fading * arm * 1.6f * smooth(0.6f, 0.8f, fine));
    return light * (1 - 0.65f * lane * (0.4f + ragged));
}

Vec3 GalaxyLight::jet_light(Vec3 aside) const {
    const Jet& jet = *galaxy_.jet;
    const Vec3 seen_axis = galaxy_.axis - galaxy_.towards * open_;
    const float seen_length = length(seen_axis) * jet.length;
    const float along = dot(aside, engine::normalized(seen_axis)) / seen_length, share = std::abs(along);
    if (share >= 1) return {};
    const float across2 = std::max(0.0f, dot(aside, aside) - squared(along * seen_length));
    const float width = jet.width * (0.6f + 1.8f * share);
    float glow = 0.35f * (1 - share) * smooth(0, 0.05f, share);
    for (float knot : jet.knots) glow += 0.7f * std::exp(-squared((share - knot) / 0.03f)) * (1.1f - knot);
    // The beam that points away from the eye is nearly dark.
    return Vec3{0.5f, 0.68f, 1} * (glow * std::exp(-across2 / squared(width)) * (along > 0 ? 1.0f : 0.2f));
}

// ---- the black hole. Lengths count in radii of its shadow.

namespace {

constexpr float horizon = 0.3849f;   // 2 / (3 √3): light that passes at 1 just escapes
constexpr float inner_edge = 1.18f;  // gas nearer than this falls in
constexpr float far = 8;             // where rays are still straight

}  // namespace

struct BlackHoleLight::Ray {
    Vec3 place, way{0, 0, -1};
    float pull = 0;
    float r = 0;     // from the middle of the hole
    Vec3 bend;       // of the way, at its place
    float side = 0;  // of the disc
    int images = 0;  // of the gas; those after the third are thinner than any texel, and would be specks
    bool goes_on = true;
    Seen seen;

    void arrive(Vec3 at) {
        place = at;
        const float r2 = dot(at, at);
        r = std::sqrt(r2);
        bend = at * (pull / (r2 * r2 * r));
    }
};

BlackHoleLight::BlackHoleLight(const BlackHole& hole)
    : hole_(hole), axis_{0, std::sin(hole.pitch), std::cos(hole.pitch)}, edge_(std::cos(1.25f * hole.radius)) {
    const Tangents t = tangents_of(hole.towards);
    right_ = t.right * std::cos(hole.tilt) + t.up * std::sin(hole.tilt);
    up_ = t.up * std::cos(hole.tilt) - t.right * std::sin(hole.tilt);
}

std::optional<BlackHoleLight::Seen> BlackHoleLight::towards(Vec3 direction, float texel) const {
    const float ahead = dot(direction, hole_.towards);
    if (ahead < edge_) return {};
    const float scale = 1 / (std::tan(hole_.radius) * hole_.shadow);
    const Vec3 aside = (direction / ahead - hole_.towards) * scale;
    const float x = dot(aside, right_), y = dot(aside, up_), off_centre = length(aside);
    // More samples near the shadow: thin rings around it show the whole disc again, and in front of it the disc is
    // seen edge-on.
    const int samples = off_centre > 1.3f ? 1 : 5;
    const float share = 1 / static_cast<float>(samples * samples);
    const auto within = [&](int i) {
        return texel * scale * ((static_cast<float>(i) + 0.5f) / static_cast<float>(samples) - 0.5f);
    };
    Seen sum{.clear = 0};
    for (int i = 0; i < samples; ++i) {
        std::array<Ray, 5> row;
        const auto rays = std::span(row).first(static_cast<std::size_t>(samples));
        for (int j = 0; j < samples; ++j) rays[static_cast<std::size_t>(j)] = ray_at(x + within(i), y + within(j));
        // Interleaved, so that the processor can overlap them: a step only has to wait for the last one of its own ray.
        for (int steps = 0; steps < 400 && std::ranges::any_of(rays, &Ray::goes_on); ++steps)
            for (Ray& ray : rays)
                if (ray.goes_on) ray.goes_on = follow(ray);
        for (const Ray& ray : rays) {
            sum.light += ray.seen.light * share;
            sum.clear += ray.seen.clear * share;
        }
    }
    return sum;
}

BlackHoleLight::Ray BlackHoleLight::ray_at(float x, float y) const {
    const Vec3 from{x, y, far};
    Ray ray;
    const Vec3 swing = cross(from, ray.way);
    ray.pull = -1.5f * horizon * dot(swing, swing);
    ray.side = dot(from, axis_);
    ray.arrive(from);
    return ray;
}

// One step; false when none is left.
bool BlackHoleLight::follow(Ray& ray) const {
    const bool fallen = ray.r < horizon * 1.02f;
    if (fallen) ray.seen.clear = 0;
    if (fallen || (ray.r > far && dot(ray.place, ray.way) > 0)) return false;
    const float step = 0.05f * ray.r;
    const Vec3 before = ray.place, half_way = ray.way + ray.bend * (step / 2);
    ray.arrive(before + half_way * step);
    ray.way = half_way + ray.bend * (step / 2);

    const float side = std::exchange(ray.side, dot(ray.place, axis_));
    if ((side < 0) != (ray.side < 0) && ++ray.images <= 3) {
        const Seen gas = gas_at(before + (ray.place - before) * (side / (side - ray.side)), ray.way);
        ray.seen.light += gas.light * ray.seen.clear;
        ray.seen.clear *= gas.clear;
    }
    return true;
}

BlackHoleLight::Seen BlackHoleLight::gas_at(Vec3 place, Vec3 ray) const {
    constexpr Vec3 white_hot{1, 0.88f, 0.7f}, cooler{1, 0.42f, 0.12f};
    const float r = length(place), outer = 1 / hole_.shadow;
    if (r < 1.062f || r > 1.05f * outer) return {};
    const float brightness =
        std::pow(inner_edge / r, 2.3f) * smooth(1.121f, 1.3216f, r) * (1 - smooth(0.6f * outer, 1.03f * outer, r));
    // Streaks that the gas draws around the hole.
    const Vec3 over = cross(axis_, {1, 0, 0});
    const float around = std::atan2(dot(place, over), place.x) + 2 * engine::pi * hole_.phase;
    const Vec3 at{2.2f * std::cos(around), 2.2f * std::sin(around), 7 * r};
    const float streaks = fractal_noise(at, 219529438, 3), density = 0.9f * streaks * streaks + 0.45f;

    // Gas that moves towards the eye shines brighter.
    const Vec3 motion = cross(axis_, place) * (hole_.spin / r);
    const float nearing = -dot(motion, engine::normalized(ray));
    const float beamed = std::max(0.2f, 1 + 0.75f * nearing);
    const float cooled = std::pow(smooth(inner_edge, outer, r), 0.45f);
    Vec3 light = mixed(white_hot, cooler, cooled) * (2.1f * brightness * density * beamed);
    light = light / std::max({1.0f, light.x, light.y, light.z});
    return {light, 1 - std::min(0.92f, 2.2f * brightness * density)};
}

// ---- comets

engine::asset::Image comet_picture() {
    constexpr std::uint32_t side = 512;
    engine::asset::Image picture{.width = side, .height = side, .only_for_drawing = true};
    for (std::uint32_t row = 0; row < side; ++row)
        for (std::uint32_t column = 0; column < side; ++column) {
            const float x = (static_cast<float>(column) + 0.5f) / static_cast<float>(side) - 0.08f;
            const float y = (static_cast<float>(row) + 0.5f) / static_cast<float>(side) - 0.5f;
            const float r2 = x * x + y * y, tail = std::max(x, 0.0f), fading = squared(std::max(0.0f, 1 - tail / 0.9f));
            Vec3 light = Vec3{0.75f, 1, 0.9f} * (std::exp(-r2 / 0.00012f) + 0.3f * std::exp(-std::sqrt(r2) / 0.018f));
            if (x > 0) {
                const float streaks = 0.6f + 0.8f * noise({y * 40 / (0.2f + tail), tail * 3, 0}, 7);
                const float gas = std::exp(-squared(y / (0.006f + 0.03f * tail)));
                const float dust = std::exp(-squared((y - 0.16f * tail * tail) / (0.01f + 0.12f * tail)));
                light += Vec3{0.22f, 0.5f, 1} * (0.35f * gas * fading * smooth(0, 0.03f, x));
                light += Vec3{1, 0.86f, 0.62f} * (0.2f * dust * fading * streaks * smooth(0, 0.03f, x));
            }
            // Fades out at the sides of the texture, so that nothing is cut off.
            const float margin = std::min({x + 0.08f, 0.5f - std::abs(y), 0.92f - x});
            const std::uint32_t pixel = brenic_api::srgb8(light * smooth(0, 0.05f, margin));
            for (int shift : {0, 8, 16, 24}) picture.pixels.push_back(static_cast<std::uint8_t>(pixel >> shift));
        }
    return picture;
}

}  // namespace qv_show::sky
