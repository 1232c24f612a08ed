#include "engine/render/lamps.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

namespace engine::render {

namespace {

constexpr std::uint32_t slices = 24;
constexpr float first_slice = 1;  // metres at which the second slice starts

// Converts to half precision, clamped to its range.
std::uint32_t half(float value) {
    const float magnitude = std::min(std::fabs(value), 65504.0f);
    const std::uint32_t sign = std::signbit(value) ? 0x8000u : 0u;
    int exponent = 0;
    const float fraction = std::frexp(magnitude, &exponent);  // 0.5 to 1
    if (magnitude == 0 || exponent < -23) return sign;
    if (exponent < -13) return sign | static_cast<std::uint32_t>(std::ldexp(magnitude, 24));
    return sign | ((static_cast<std::uint32_t>(exponent + 14) << 10) +
                   static_cast<std::uint32_t>(std::lround((fraction * 2 - 1) * 1024)));
}
std::uint32_t halves(float low, float high) { return half(low) | half(high) << 16; }

std::uint32_t octahedral(Vec3 direction) {
    const Vec3 d = normalized(direction);
    const float sum = std::fabs(d.x) + std::fabs(d.y) + std::fabs(d.z);
    float x = d.x / sum, y = d.y / sum;
    if (d.z < 0) {
        const float folded = (1 - std::fabs(y)) * std::copysign(1.0f, x);
        y = (1 - std::fabs(x)) * std::copysign(1.0f, y);
        x = folded;
    }
    const auto snorm = [](float v) { return static_cast<std::uint32_t>(std::lround(v * 32767)) & 0xFFFF; };
    return snorm(x) | snorm(y) << 16;
}

LampBlock block_of(const Lamp& lamp, float exposure, float shadow) {
    const float candela = lamp.lumens / (4 * pi);
    const Vec3 light = lamp.colour * (candela * exposure / pi);  // a white wall scatters 1 / pi of what arrives
    float scale = 0, offset = 1;
    if (lamp.spot) {
        const float inner = std::cos(std::min(lamp.inner_angle, lamp.outer_angle)), outer = std::cos(lamp.outer_angle);
        scale = 1 / std::max(inner - outer, 1e-3f);
        offset = -outer * scale;
    }
    const auto bits = [](float value) { return std::bit_cast<std::uint32_t>(value); };
    return {{bits(lamp.position.x), bits(lamp.position.y), bits(lamp.position.z),
             halves(1 / std::max(lamp.range, 0.01f), std::max(lamp.radius, 0.01f)), halves(light.x, light.y),
             halves(light.z, shadow), octahedral(-lamp.direction), halves(scale, offset)}};
}

struct Ball {
    Vec3 centre;
    float radius = 0;
};

// The bounding sphere of what a lamp lights: of its whole range, or of a spot's cone.
Ball ball_of(const Lamp& lamp) {
    const float cosine = std::cos(lamp.outer_angle);
    if (!lamp.spot || cosine <= 0) return {lamp.position, lamp.range};
    const float ahead = std::min(cosine, 0.5f / cosine);
    return {lamp.position + normalized(lamp.direction) * (lamp.range * ahead),
            lamp.range * std::max(std::sin(lamp.outer_angle), ahead)};
}

// The volume that a lamp lights, in view space: x to the right, y down, z ahead.
class Lit {
  public:
    Lit(const Lamp& lamp, const std::array<Vec3, 3>& axes, Vec3 eye)
        : range_(lamp.range), sine_(std::sin(lamp.outer_angle)), cosine_(std::cos(lamp.outer_angle)) {
        const auto seen = [&](Vec3 way) { return Vec3{dot(way, axes[0]), dot(way, axes[1]), dot(way, axes[2])}; };
        const Ball ball = ball_of(lamp);
        ball_ = {seen(ball.centre - eye), ball.radius};
        lamp_ = seen(lamp.position - eye);
        direction_ = seen(normalized(lamp.direction));
        spot_ = lamp.spot && cosine_ > 0;
    }

    const Ball& ball() const { return ball_; }
    bool touches(const Ball& ball) const {
        const Vec3 way = ball.centre - lamp_;
        const float d2 = dot(way, way), reach = range_ + ball.radius;
        if (d2 > reach * reach) return false;
        if (!spot_) return true;
        const float along = dot(way, direction_), aside = std::sqrt(std::max(d2 - along * along, 0.0f));
        return along > -ball.radius && aside * cosine_ - along * sine_ < ball.radius;
    }

  private:
    Vec3 lamp_, direction_;
    float range_, sine_, cosine_;
    bool spot_ = false;
    Ball ball_;
};

// Clustered lighting: the view is cut into blocks, by tiles of the picture and by depth slices that grow with distance.
// Each has one bit for every lamp that may shine in it.
class Blocks {
  public:
    Blocks(const Camera& camera, gpu::Area picture, float farthest, std::size_t lamps)
        : words_((lamps + 31) / 32),
          pixel_(2 * std::tan(camera.vertical_angle / 2) / static_cast<float>(picture.height)),
          half_{pixel_ * static_cast<float>(picture.width) / 2, pixel_ * static_cast<float>(picture.height) / 2},
          scale_(static_cast<float>(slices - 1) / std::log2(farthest / first_slice)),
          offset_(1 - std::log2(first_slice) * scale_) {
        const auto tiles = [&](std::uint32_t pixels) { return (pixels + side_ - 1) / side_; };
        // The smallest tiles whose masks fit; hundreds of lamps take larger ones.
        while (tiles(picture.width) * tiles(picture.height) * slices * words_ > most_mask_words) side_ += 16;
        columns_ = tiles(picture.width);
        rows_ = tiles(picture.height);
        masks.resize((columns_ * rows_ * slices * words_ + 3) / 4 * 4);
    }

    void add(std::uint32_t lamp, const Lit& lit) {
        const auto [centre, radius] = lit.ball();
        for (std::uint32_t slice = slice_of(centre.z - radius); slice <= slice_of(centre.z + radius); ++slice) {
            const float from = slice == 0 ? 0.01f : start_of(slice), to = start_of(slice + 1);
            const auto [left, right] = strips(centre.x, radius, from, to, half_.x, columns_);
            const auto [top, bottom] = strips(centre.y, radius, from, to, half_.y, rows_);
            for (std::uint32_t row = top; row <= bottom; ++row)
                for (std::uint32_t column = left; column <= right; ++column)
                    if (lit.touches(ball_of(column, row, from, to)))
                        masks[((slice * rows_ + row) * columns_ + column) * words_ + lamp / 32] |= 1u << lamp % 32;
        }
    }

    Vec4 tiles() const {
        const float tile = 1 / static_cast<float>(side_);
        return {tile, tile, scale_, offset_};
    }
    std::array<std::int32_t, 4> counts() const {
        return {static_cast<std::int32_t>(columns_), static_cast<std::int32_t>(words_),
                static_cast<std::int32_t>(columns_ * rows_), static_cast<std::int32_t>(slices)};
    }

    std::vector<std::uint32_t> masks;

  private:
    std::uint32_t slice_of(float metres) const {
        if (metres <= first_slice) return 0;
        return std::min(static_cast<std::uint32_t>(std::log2(metres) * scale_ + offset_), slices - 1);
    }
    float start_of(std::uint32_t slice) const { return std::exp2((static_cast<float>(slice) - offset_) / scale_); }

    // The first and the last row or column of tiles that may show the part of a ball between two depths.
    std::pair<std::uint32_t, std::uint32_t> strips(float centre, float radius, float from, float to, float half,
                                                   std::uint32_t count) const {
        const float low = centre - radius, high = centre + radius;
        const auto strip = [&](float at) {
            const float tile = (at + half) / (pixel_ * static_cast<float>(side_));
            return static_cast<std::uint32_t>(std::clamp(tile, 0.0f, static_cast<float>(count - 1)));
        };
        return {strip(low / (low > 0 ? to : from)), strip(high / (high > 0 ? from : to))};
    }

    Ball ball_of(std::uint32_t column, std::uint32_t row, float from, float to) const {
        const float wide = pixel_ * static_cast<float>(side_), middle = (from + to) / 2, deep = (to - from) / 2;
        const float x = (static_cast<float>(column) + 0.5f) * wide - half_.x;
        const float y = (static_cast<float>(row) + 0.5f) * wide - half_.y;
        const Vec3 corner{std::fabs(x) * deep + wide / 2 * to, std::fabs(y) * deep + wide / 2 * to, deep};
        return {{x * middle, y * middle, middle}, length(corner)};
    }

    std::size_t words_;  // of one mask
    float pixel_;        // its height one metre ahead
    Vec2 half_;          // of the picture there
    float scale_, offset_;
    std::uint32_t side_ = 32, columns_ = 0, rows_ = 0;
};

}  // namespace

Vec3 arriving(const Lamp& lamp, Vec3 point, float exposure) {
    const Vec3 way = lamp.position - point;
    const float d2 = dot(way, way), share = d2 / (lamp.range * lamp.range);
    if (share >= 1) return {};
    float strength = lamp.lumens / (4 * pi) * exposure / pi * (1 - share * share) * (1 - share * share) /
                     std::max({d2, lamp.radius * lamp.radius, 1e-4f});
    if (lamp.spot) {
        const float inner = std::cos(std::min(lamp.inner_angle, lamp.outer_angle)), outer = std::cos(lamp.outer_angle);
        const float towards = -dot(normalized(lamp.direction), way) / std::sqrt(std::max(d2, 1e-6f));
        const float inside = std::clamp((towards - outer) / std::max(inner - outer, 1e-3f), 0.0f, 1.0f);
        strength *= inside * inside;
    }
    return lamp.colour * strength;
}

JoinedLight join_lamps(std::span<const Lamp> lamps, std::uint64_t layers, Vec3 point, float exposure) {
    Vec3 way, sum;
    float all = 0, breadth = 0;
    for (const Lamp& lamp : lamps) {
        if (!(lamp.layers & layers)) continue;
        const Vec3 light = arriving(lamp, point, exposure);
        const float share = light.x + light.y + light.z;
        if (!(share > 0)) continue;
        const float metres = std::max(distance(lamp.position, point), 0.01f);
        way += (lamp.position - point) * (share / metres);
        sum += light;
        all += share;
        breadth += share * 0.5f * lamp.radius / metres;
    }
    const float together = length(way);
    if (!(together > 1e-3f * all)) return {};
    const float one_sided = together / all;
    return {way * (1 / together), breadth / all, sum * one_sided, (1 - one_sided) / (4 * one_sided)};
}

LampList list_lamps(const Frame& frame, const Camera& camera, const Frustum& frustum, gpu::Area picture, float exposure,
                    bool with_spots, std::span<const SpotShadow> shadows) {
    const Vec3 eye = camera.place.translation, ahead = normalized(-camera.place.z);
    std::vector<std::size_t> seen;
    float farthest = first_slice * 2;
    for (std::size_t i = 0; i < frame.lamps.size(); ++i) {
        const Lamp& lamp = frame.lamps[i];
        const Ball ball = ball_of(lamp);
        if (!(lamp.layers & camera.layers) || !(lamp.lumens > 0) || (lamp.spot && !with_spots) ||
            !frustum.touches(ball.centre, ball.radius))
            continue;
        seen.push_back(i);
        farthest = std::max(farthest, dot(ball.centre - eye, ahead) + ball.radius);
    }
    if (seen.size() > most_lamps) {
        std::ranges::nth_element(seen, seen.begin() + most_lamps, {},
                                 [&](std::size_t lamp) { return distance(frame.lamps[lamp].position, eye); });
        seen.resize(most_lamps);
    }

    LampList list;
    Blocks blocks(camera, picture, farthest, seen.size());
    const std::array<Vec3, 3> axes{normalized(camera.place.x), normalized(-camera.place.y), ahead};
    for (std::uint32_t i = 0; i < seen.size(); ++i) {
        const Lamp& lamp = frame.lamps[seen[i]];
        const auto shadow = std::ranges::find(shadows, seen[i], &SpotShadow::lamp);
        list.lamps.push_back(
            block_of(lamp, exposure, shadow == shadows.end() ? -1.0f : static_cast<float>(shadow->view)));
        blocks.add(i, Lit(lamp, axes, eye));
    }
    list.masks = std::move(blocks.masks);
    list.tiles = blocks.tiles();
    list.counts = blocks.counts();
    return list;
}

}  // namespace engine::render
