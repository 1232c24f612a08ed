#include "qv_show/sky/sky.hpp"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cmath>
#include <span>
#include <thread>

#include "brenic_api/image.hpp"
#include "engine/render/mips.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/log.hpp"
#include "qv_show/sky/noise.hpp"
#include "qv_show/sky/objects.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::sky {

namespace {

constexpr qv_base::Log log{"qv_show::sky"};

constexpr float squared(float x) { return x * x; }

// ---- the faces of the cube, in the order of its layers: +x -x +y -y -z +z

// The direction of a point on a face; u to the right and v down, both from -1 to 1.
Vec3 direction_of(std::size_t face, float u, float v) {
    const Vec3 directions[] = {{1, -v, u}, {-1, -v, -u}, {u, 1, -v}, {u, -1, v}, {u, -v, -1}, {-u, -v, 1}};
    return engine::normalized(directions[face]);
}

struct OnFace {
    float ahead, u, v;
};
OnFace place_on(std::size_t face, Vec3 d) {
    const OnFace all[] = {{d.x, d.z, -d.y}, {-d.x, -d.z, -d.y}, {d.y, d.x, -d.z},
                          {-d.y, d.x, d.z}, {-d.z, d.x, -d.y},  {d.z, -d.x, -d.y}};
    const OnFace& at = all[face];
    return {at.ahead, at.u / at.ahead, at.v / at.ahead};
}

// ---- far galaxies

struct FarGalaxy {
    Vec3 towards, colour;
    float radius = 0;
    Vec3 axis;  // that it is stretched along
    float stretch = 1;
};

FarGalaxy random_far_galaxy(RandomStream& random) {
    const Vec3 towards = random.direction();
    const float turned = random.between(0, 2 * engine::pi), warmth = random.share();
    const Vec3 colour = Vec3{0.85f, 0.88f, 1} * (1 - warmth) + Vec3{1, 0.86f, 0.68f} * warmth;
    const Tangents t = tangents_of(towards);
    return {.towards = towards,
            .colour = colour * (0.012f + 0.03f * squared(random.share())),
            .radius = random.between(0.0012f, 0.0034f),
            .axis = t.right * std::cos(turned) + t.up * std::sin(turned),
            .stretch = random.between(1.4f, 3.2f)};
}

std::vector<FarGalaxy> random_far_galaxies(const Pattern& pattern, std::uint32_t side) {
    constexpr int count = 140;
    RandomStream random(pattern.star_seed, 1);
    std::vector<FarGalaxy> all;
    for (int i = 0; i < count; ++i) all.push_back(random_far_galaxy(random));
    // Those smaller than a texel can show become larger and dimmer, with the same light in total.
    const float smallest = 1.5f / static_cast<float>(side);
    for (FarGalaxy& one : all)
        if (one.radius < smallest) {
            one.colour *= squared(one.radius / smallest);
            one.radius = smallest;
        }
    return all;
}

Vec3 light_of(const FarGalaxy& one, Vec3 towards) {
    const Vec3 off = towards - one.towards;
    const float distance2 = dot(off, off) - (1 - 1 / squared(one.stretch)) * squared(dot(off, one.axis));
    if (distance2 > squared(4 * one.stretch * one.radius)) return {};
    return one.colour * std::exp(-distance2 / (2 * squared(one.radius)));
}

// ---- soft light, which needs few samples

Vec3 glow_towards(const Pattern& pattern, Vec3 towards) {
    const std::uint32_t seed = pattern.noise_seed;
    const float height = dot(towards, pattern.pole);
    const float thick = fractal_noise(towards * 3.5f + Vec3{17, 17, 17}, seed, 5);
    const float fine = fractal_noise(towards * 9 + Vec3{17, 17, 17}, seed + 5, 4);

    // The band of the home galaxy: warm where it is thickest, torn by dark dust along its middle.
    const float core = 0.5f + 0.5f * dot(towards, tangents_of(pattern.pole).right);
    const float bent = height + 0.16f * (thick - 0.5f);
    const float wide = std::exp(-squared(height) / 0.06f), narrow = std::exp(-squared(bent) / 0.011f);
    // Stretched along the band, or it would look like a row of blots.
    const float drawn = fractal_noise(towards * 4 + pattern.pole * (7 * height), seed + 9, 4);
    const float lanes = std::exp(-squared(bent - 0.35f * (drawn - 0.5f)) / 0.0035f);
    const float dust = std::max(lanes * smooth(0.3f, 0.56f, drawn), 0.6f * narrow * smooth(0.52f, 0.68f, drawn));
    const Vec3 arms = Vec3{0.012f, 0.02f, 0.05f} * (wide * squared(0.35f + 1.3f * thick));
    const Vec3 middle =
        Vec3{0.2f, 0.115f, 0.07f} * (narrow * (0.2f + 1.3f * squared(core)) * squared(0.3f + 1.2f * fine));
    Vec3 light = (arms + middle) * (1 - 0.9f * dust);

    for (const Nebula& nebula : pattern.nebulae) {
        const Vec3 off = towards - nebula.towards;
        const float near = std::exp(-dot(off, off) / (2 * squared(nebula.width)));
        const float veil = std::exp(5 * (thick - 0.62f)) * (0.5f + fine);
        light += nebula.colour * (3.2f * near * veil);
    }
    return light + Vec3{0.0012f, 0.0015f, 0.0026f} * std::exp(3 * (fine - 0.5f));
}

class Glow {
  public:
    Glow(const Pattern& pattern, std::size_t face, std::uint32_t side) : cells_(std::min(side, 128U)), side_(side) {
        const auto place = [&](std::uint32_t i) { return 2 * static_cast<float>(i) / static_cast<float>(cells_) - 1; };
        for (std::uint32_t row = 0; row <= cells_; ++row)
            for (std::uint32_t column = 0; column <= cells_; ++column)
                samples_.push_back(glow_towards(pattern, direction_of(face, place(column), place(row))));
    }
    Vec3 at(std::uint32_t column, std::uint32_t row) const {
        const auto [x, across] = cell(column);
        const auto [y, down] = cell(row);
        const Vec3 *upper = &samples_[y * (cells_ + 1) + x], *lower = upper + cells_ + 1;
        return (upper[0] * (1 - across) + upper[1] * across) * (1 - down) +
               (lower[0] * (1 - across) + lower[1] * across) * down;
    }

    std::size_t bytes() const { return samples_.capacity() * sizeof(samples_[0]); }

  private:
    std::pair<std::size_t, float> cell(std::uint32_t texel) const {
        const float at = (static_cast<float>(texel) + 0.5f) * static_cast<float>(cells_) / static_cast<float>(side_);
        const auto whole = std::min(cells_ - 1, static_cast<std::uint32_t>(at));
        return {whole, at - static_cast<float>(whole)};
    }

    std::uint32_t cells_, side_;
    std::vector<Vec3> samples_;
};

// ---- a face, painted row by row

// Linear light to bytes, looked up by its square root.
struct Encoding {
    std::array<float, 4098> table{};

    Encoding() {
        for (std::size_t i = 0; i < table.size(); ++i)
            table[i] = 255 * brenic_api::srgb_from_linear(std::min(1.0f, squared(static_cast<float>(i) / 4096)));
    }
    // `dither` from 0 to 1 hides the steps between dark shades.
    std::uint8_t operator()(float light, float dither) const {
        const float at = 4096 * std::sqrt(std::clamp(light, 0.0f, 1.0f));
        const auto i = static_cast<std::size_t>(at);
        const float value = table[i] + (table[i + 1] - table[i]) * (at - static_cast<float>(i));
        return static_cast<std::uint8_t>(std::min(255.0f, value + dither));
    }
};

class Face {
  public:
    Face(const Pattern& pattern, const std::vector<FarGalaxy>& far, std::uint32_t side, std::size_t face)
        : pattern_(pattern), far_(far), side_(side), face_(face), glow_(pattern, face, side), hole_(pattern.hole) {
        for (const Galaxy& galaxy : pattern.galaxies) galaxies_.emplace_back(galaxy);
        tiles_.resize(std::size_t{side / tile} * (side / tile));
        for (std::uint32_t i = 0; i < far.size(); ++i) put_into_tiles(i);
    }

    // The memory that it takes while it is painted.
    std::size_t bytes() const {
        std::size_t sum = glow_.bytes() + tiles_.capacity() * sizeof(tiles_[0]);
        for (const auto& numbers : tiles_) sum += numbers.capacity() * sizeof(numbers[0]);
        return sum;
    }

    void paint_row(std::uint32_t row, std::uint8_t* out) const {
        static const Encoding encoding;
        for (std::uint32_t column = 0; column < side_; ++column) {
            const Vec3 light = light_at(column, row);
            const float dither = hashed((row * side_ + column) * 0x9E3779B1 ^
                                        (static_cast<std::uint32_t>(face_) * 0x85EBCA77 ^ pattern_.noise_seed));
            for (std::size_t channel = 0; channel < 3; ++channel) *out++ = encoding(light[channel], dither);
            *out++ = 255;
        }
    }

  private:
    static constexpr std::uint32_t tile = 16;  // texels

    void put_into_tiles(std::uint32_t number) {
        const FarGalaxy& one = far_[number];
        const OnFace at = place_on(face_, one.towards);
        // Includes galaxies a little outside the face, since their light reaches over its edges.
        if (at.ahead < 0.5f) return;
        const float texel = 2 / static_cast<float>(side_);
        const float reach = std::ceil(one.radius * one.stretch * 4 / texel * 1.8f) + 1;
        const auto range = [&](float middle) {
            const float texels = std::round((middle + 1) / texel - 0.5f), last = static_cast<float>(side_ - 1);
            return std::pair(static_cast<int>(std::max(0.0f, texels - reach)),
                             static_cast<int>(std::min(last, texels + reach)));
        };
        const auto [left, right] = range(at.u);
        const auto [top, bottom] = range(at.v);
        if (left > right || top > bottom) return;
        constexpr int size = tile;
        for (int y = top / size; y <= bottom / size; ++y)
            for (int x = left / size; x <= right / size; ++x)
                tiles_[static_cast<std::size_t>(y) * (side_ / tile) + static_cast<std::size_t>(x)].push_back(number);
    }

    Vec3 light_at(std::uint32_t column, std::uint32_t row) const {
        const float texel = 2 / static_cast<float>(side_);
        const Vec3 towards = direction_of(face_, (static_cast<float>(column) + 0.5f) * texel - 1,
                                          (static_cast<float>(row) + 0.5f) * texel - 1);
        Vec3 light = glow_.at(column, row);
        for (std::uint32_t number : tiles_[std::size_t{row / tile} * (side_ / tile) + column / tile])
            light += light_of(far_[number], towards);
        for (const GalaxyLight& galaxy : galaxies_) light += galaxy.towards(towards);
        if (const auto seen = hole_.towards(towards, texel)) light = light * seen->clear + seen->light;
        return light;
    }

    const Pattern& pattern_;
    const std::vector<FarGalaxy>& far_;
    std::uint32_t side_;
    std::size_t face_;
    Glow glow_;
    BlackHoleLight hole_;
    std::vector<GalaxyLight> galaxies_;
    std::vector<std::vector<std::uint32_t>> tiles_;  // the numbers of the far galaxies that shine into each
};

}  // namespace

namespace {

// Adds mip levels to each face, so that they needn't be computed when the sky is first drawn.
engine::asset::Image with_face_mips(engine::asset::Image sky) {
    const std::size_t size = sky.pixels.size() / 6;
    std::array<engine::asset::Image, 6> faces;
    {
        std::vector<std::jthread> threads;
        for (std::size_t face = 0; face < 6; ++face)
            threads.emplace_back([&, face] {
                const auto begin = sky.pixels.begin() + static_cast<std::ptrdiff_t>(face * size);
                faces[face] = engine::render::with_mips({.width = sky.width,
                                                         .height = sky.height,
                                                         .pixels = {begin, begin + static_cast<std::ptrdiff_t>(size)}});
            });
    }
    sky.mip_levels = faces[0].mip_levels;
    sky.pixels.clear();
    sky.pixels.reserve(faces[0].pixels.size() * 6);
    for (const auto& face : faces) sky.pixels.insert(sky.pixels.end(), face.pixels.begin(), face.pixels.end());
    return sky;
}

}  // namespace

engine::asset::Image paint(const Pattern& pattern, std::uint32_t side) {
    qv_base::invariant(side >= 16 && std::has_single_bit(side),
                       "the side of a sky face must be a power of two, at least 16");
    const auto begin = std::chrono::steady_clock::now();
    const std::vector<FarGalaxy> far = random_far_galaxies(pattern, side);
    engine::asset::Image sky{.width = side, .height = side, .layers = 6, .cube = true, .only_for_drawing = true};
    sky.pixels.resize(std::size_t{side} * side * 24);

    std::array<std::optional<Face>, 6> faces;
    {
        std::vector<std::jthread> threads;
        for (std::size_t face = 0; face < 6; ++face)
            threads.emplace_back([&, face] { faces[face].emplace(pattern, far, side, face); });
    }
    {
        // Rows are dealt out in turn, as some parts of the sky take much longer than others.
        const std::uint32_t workers = std::clamp(std::thread::hardware_concurrency(), 1U, 16U);
        std::vector<std::jthread> threads;
        for (std::uint32_t worker = 0; worker < workers; ++worker)
            threads.emplace_back([&, worker] {
                for (std::uint32_t row = worker; row < 6 * side; row += workers)
                    faces[row / side]->paint_row(row % side, sky.pixels.data() + std::size_t{row} * side * 4);
            });
    }
    const auto took = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - begin);
    std::size_t peak = sky.pixels.size() + far.capacity() * sizeof(far[0]);
    for (const auto& face : faces) peak += face->bytes();
    log.info("sky: generated 6 x {}x{} texels ({} MB, {} MB at the peak of generation) in {} ms", side, side,
             sky.pixels.size() >> 20, peak >> 20, took.count());
    return with_face_mips(std::move(sky));
}

}  // namespace qv_show::sky
