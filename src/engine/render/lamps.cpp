#include "engine/render/lamps.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

namespace engine::render {

namespace {

constexpr std::uint32_t slices = 24;
constexpr float first_slice = 1;  // metres at which the second slice starts

// Half precision; what is too large for it becomes its largest.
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

// One bit for each lamp. The first word of a mask has one bit for each of the others that is not empty.
struct Masks {
    std::size_t stride;
    std::vector<std::uint32_t> words;

    Masks(std::size_t masks, std::size_t lamps) : stride((lamps + 31) / 32 + 1), words(masks * stride) {}

    void add(std::size_t mask, std::uint32_t lamp) {
        words[mask * stride] |= 1u << lamp / 32;
        words[mask * stride + 1 + lamp / 32] |= 1u << lamp % 32;
    }
};

// Lamp bits of the picture's tiles. A lamp's ball is tested against the planes between columns and between rows.
class Tiles {
  public:
    Tiles(const Camera& camera, gpu::Area picture, std::size_t lamps) {
        const std::size_t words = (lamps + 31) / 32 + 1;
        // Small tiles while their masks fit; hundreds of lamps take larger ones.
        for (side_ = 32; count(picture) * words > most_mask_words - slices * words; side_ *= 2) {
        }
        columns_ = (picture.width + side_ - 1) / side_;
        rows_ = (picture.height + side_ - 1) / side_;
        const Affine& p = camera.place;
        const Vec3 right = normalized(p.x), up = normalized(p.y), ahead = normalized(-p.z);
        const float y = std::tan(camera.vertical_angle / 2);
        const float pixel = 2 * y / static_cast<float>(picture.height);
        const float x = pixel * static_cast<float>(picture.width) / 2;
        for (std::uint32_t i = 0; i <= columns_; ++i)
            columns_planes_.push_back(normalized(right - ahead * (static_cast<float>(i * side_) * pixel - x)));
        for (std::uint32_t i = 0; i <= rows_; ++i)
            row_planes_.push_back(normalized(-up - ahead * (static_cast<float>(i * side_) * pixel - y)));
        masks = Masks(std::size_t{columns_} * rows_, lamps);
    }

    void add(std::uint32_t lamp, Vec3 from_eye, float range) {
        const auto [left, right] = touched(columns_planes_, from_eye, range);
        const auto [top, bottom] = touched(row_planes_, from_eye, range);
        for (std::uint32_t row = top; row < bottom; ++row)
            for (std::uint32_t column = left; column < right; ++column)
                if (near_corner(row, column, from_eye, range)) masks.add(std::size_t{row} * columns_ + column, lamp);
    }

    std::uint32_t side() const { return side_; }
    std::uint32_t columns() const { return columns_; }

    Masks masks{0, 0};

  private:
    std::uint32_t count(gpu::Area p) const {
        return ((p.width + side_ - 1) / side_) * ((p.height + side_ - 1) / side_);
    }

    // The strips between planes that a ball touches: from the first to before the last.
    static std::pair<std::uint32_t, std::uint32_t> touched(const std::vector<Vec3>& planes, Vec3 centre, float range) {
        const auto strips = static_cast<std::uint32_t>(planes.size() - 1);
        std::uint32_t first = 0, last = strips;
        while (first < strips && dot(planes[first + 1], centre) > range) ++first;
        while (last > first && dot(planes[last - 1], centre) < -range) --last;
        return {first, last};
    }

    // A ball beside the edge where a column's and a row's plane meet touches both strips but maybe not the tile.
    bool near_corner(std::uint32_t row, std::uint32_t column, Vec3 centre, float range) const {
        const auto outer = [&](Vec3 before, Vec3 after) { return dot(after, centre) > 0 ? after : -before; };
        const Vec3 side = outer(columns_planes_[column], columns_planes_[column + 1]);
        const Vec3 level = outer(row_planes_[row], row_planes_[row + 1]);
        const float aside = dot(side, centre), above = dot(level, centre), slant = dot(side, level);
        if (aside <= above * slant || above <= aside * slant) return true;  // nearer to a face than to the edge
        return aside * aside + above * above - 2 * aside * above * slant <= range * range * (1 - slant * slant);
    }

    std::uint32_t side_ = 32, columns_ = 0, rows_ = 0;
    std::vector<Vec3> columns_planes_, row_planes_;  // through the eye; normals to the right and down
};

}  // namespace

LampList list_lamps(const Frame& frame, const Camera& camera, const Frustum& frustum, gpu::Area picture, float exposure,
                    bool with_spots, std::span<const SpotShadow> shadows) {
    const Vec3 eye = camera.place.translation, ahead = normalized(-camera.place.z);
    struct Seen {
        std::size_t lamp;
        float metres;  // ahead of the eye
    };
    std::vector<Seen> seen;
    float farthest = first_slice * 2;
    for (std::size_t i = 0; i < frame.lamps.size(); ++i) {
        const Lamp& lamp = frame.lamps[i];
        if (!(lamp.layers & camera.layers) || !(lamp.lumens > 0) || (lamp.spot && !with_spots) ||
            !frustum.touches(lamp.position, lamp.range))
            continue;
        seen.push_back({i, dot(lamp.position - eye, ahead)});
        farthest = std::max(farthest, seen.back().metres + lamp.range);
    }
    if (seen.size() > most_lamps) {
        std::ranges::nth_element(seen, seen.begin() + most_lamps, {},
                                 [&](const Seen& s) { return distance(frame.lamps[s.lamp].position, eye); });
        seen.resize(most_lamps);
    }

    // In the order of their depth, so that a slice's lamps share few words.
    std::ranges::stable_sort(seen, {}, &Seen::metres);

    Tiles tiles(camera, picture, seen.size());
    const float scale = static_cast<float>(slices - 1) / std::log2(farthest / first_slice);
    const float offset = 1 - std::log2(first_slice) * scale;
    const auto slice_of = [&](float metres) {
        return metres <= first_slice
                   ? 0u
                   : std::min(static_cast<std::uint32_t>(std::log2(metres) * scale + offset), slices - 1);
    };
    Masks in_slices(slices, seen.size());

    LampList list;
    for (std::uint32_t i = 0; i < seen.size(); ++i) {
        const Lamp& lamp = frame.lamps[seen[i].lamp];
        const auto shadow = std::ranges::find(shadows, seen[i].lamp, &SpotShadow::lamp);
        list.lamps.push_back(
            block_of(lamp, exposure, shadow == shadows.end() ? -1.0f : static_cast<float>(shadow->view)));
        tiles.add(i, lamp.position - eye, lamp.range);
        for (std::uint32_t s = slice_of(seen[i].metres - lamp.range); s <= slice_of(seen[i].metres + lamp.range); ++s)
            in_slices.add(s, i);
    }
    const std::size_t tile_words = tiles.masks.words.size();
    list.masks = std::move(tiles.masks.words);
    list.masks.insert(list.masks.end(), in_slices.words.begin(), in_slices.words.end());
    list.masks.resize((list.masks.size() + 3) / 4 * 4);
    const float tile = 1 / static_cast<float>(tiles.side());
    list.tiles = {tile, tile, scale, offset};
    list.counts = {static_cast<std::int32_t>(tiles.columns()), static_cast<std::int32_t>(in_slices.stride),
                   static_cast<std::int32_t>(tile_words), static_cast<std::int32_t>(slices)};
    return list;
}

}  // namespace engine::render
