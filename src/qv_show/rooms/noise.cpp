#include "qv_show/rooms/noise.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

namespace {

constexpr std::uint32_t column_step = 1918454973, row_step = 669632447, seed_step = 887442657, depth_step = 564162963;

constexpr float value_of(std::uint32_t h) {
    h = (h ^ (h >> 13)) * 1540483477;
    return static_cast<float>((h >> 8) ^ (h >> 23)) / 16777216.0f;
}

constexpr std::uint32_t wrapped(int at, int count) {
    const int rest = at % count;
    return static_cast<std::uint32_t>(rest < 0 ? rest + count : rest);
}

float corner(int across, std::uint32_t seed, int column, int row) {
    return value_of(wrapped(column, across) * column_step - wrapped(row, across) * row_step + seed);
}

float layer(int across, std::uint32_t seed, Vec2 at) {
    const Vec2 p = at * static_cast<float>(across);
    const float column = std::floor(p.x), row = std::floor(p.y);
    const auto fade = [](float t) { return ((6 * t - 15) * t + 10) * t * t * t; };
    const float x = fade(p.x - column), y = fade(p.y - row);
    const int c = static_cast<int>(column), r = static_cast<int>(row);
    const float low = std::lerp(corner(across, seed, c, r), corner(across, seed, c + 1, r), x);
    const float high = std::lerp(corner(across, seed, c, r + 1), corner(across, seed, c + 1, r + 1), x);
    return std::lerp(low, high, y);
}

}  // namespace

float cell_value(int across, std::uint32_t seed, int column, int row) {
    return value_of(0 - wrapped(column, across) * column_step - wrapped(row, across) * row_step - seed * seed_step);
}

float hills(int across, int octaves, std::uint32_t seed, Vec2 at) {
    float sum = 0, weight = 1, all = 0;
    for (int i = 0; i < octaves; ++i, weight /= 2, across *= 2) {
        sum += weight * layer(across, 0 - seed * seed_step + static_cast<std::uint32_t>(i) * 562604859, at);
        all += weight;
    }
    return sum / all;
}

Pebble pebbles(int across, std::uint32_t seed, Vec2 at) {
    const Vec2 p = at * static_cast<float>(across);
    const int column = static_cast<int>(std::floor(p.x)), row = static_cast<int>(std::floor(p.y));
    Pebble found{.near = 9, .next = 9};
    for (int r = row - 1; r <= row + 1; ++r)
        for (int c = column - 1; c <= column + 1; ++c) {
            const Vec2 point{static_cast<float>(c) + cell_value(across, seed ^ 0x1D, c, r),
                             static_cast<float>(r) + cell_value(across, seed, c, r)};
            const float distance = length(point - p);
            if (distance < found.near) {
                found = {distance, found.near, cell_value(across, (seed ^ 0x51ED) * 0xCB1AB31F, c, r)};
            } else {
                found.next = std::min(found.next, distance);
            }
        }
    return found;
}

float value_noise(Vec3 at, std::uint32_t seed) {
    constexpr std::array<std::uint32_t, 3> steps{column_step, row_step, depth_step};
    std::uint32_t origin = seed * seed_step;
    Vec3 t;
    for (std::size_t a = 0; a < 3; ++a) {
        const float cell = std::floor(at[a]);
        origin += static_cast<std::uint32_t>(static_cast<std::int32_t>(cell)) * steps[a];
        t[a] = smooth(0, 1, at[a] - cell);
    }
    std::array<float, 8> v{};
    for (std::uint32_t i = 0; i < 8; ++i)
        v[i] = value_of(~(origin + (i & 1) * steps[0] + (i >> 1 & 1) * steps[1] + (i >> 2) * steps[2]));
    const auto along_x = [&](std::size_t i) { return std::lerp(v[i], v[i + 1], t.x); };
    return std::lerp(std::lerp(along_x(0), along_x(2), t.y), std::lerp(along_x(4), along_x(6), t.y), t.z);
}

}  // namespace qv_show::rooms
