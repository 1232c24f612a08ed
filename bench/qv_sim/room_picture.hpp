#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <fstream>
#include <string>
#include <vector>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/footprint.hpp"

// Rooms seen from above.
namespace qv_sim {

using Color = std::array<unsigned char, 3>;

inline constexpr std::array<Color, config::biome_count> floors = {{{96, 110, 70},
                                                                   {196, 184, 140},
                                                                   {70, 62, 60},
                                                                   {206, 150, 110},
                                                                   {92, 78, 100},
                                                                   {150, 150, 152},
                                                                   {120, 140, 80},
                                                                   {52, 60, 92},
                                                                   {60, 70, 74},
                                                                   {128, 126, 110},
                                                                   {44, 40, 60},
                                                                   {150, 128, 96}}};
inline constexpr std::array<Color, config::zone_kind_count> zones = {{{60, 130, 50},
                                                                      {70, 150, 190},
                                                                      {240, 100, 30},
                                                                      {190, 110, 200},
                                                                      {240, 220, 60},
                                                                      {10, 8, 20},
                                                                      {120, 220, 240},
                                                                      {200, 210, 150}}};

// A hue of its own for every prop. What hides a standing fighter is dark, what fighters can jump on is light.
inline Color color_of(const arena::Piece& piece) {
    constexpr std::array<unsigned, 3> brightness = {30, 95, 160};  // by cover
    const auto hash = static_cast<unsigned>(piece.prop) * 2654435761u;
    Color color{};
    for (unsigned i = 0; i < 3; ++i)
        color[i] = static_cast<unsigned char>(brightness[std::size_t(piece.cover)] + (hash >> (8 * i + 4)) % 80);
    return color;
}

inline Color color_at(const arena::Layout& layout, const config::ArenaConfig& arena, qv_base::Vec2 at) {
    const float flat = arena.room_flat_size, rim = std::min({at.x, at.y, flat - at.x, flat - at.y});
    const float along = std::min(at.x, flat - at.x) > rim ? at.x : at.y;
    if (rim < 0.25f) return std::abs(along - flat / 2) < arena.gate_width / 2 ? Color{255, 255, 255} : Color{0, 0, 0};
    for (auto piece = layout.pieces.rbegin(); piece != layout.pieces.rend(); ++piece) {
        const geom::Footprint shape = geom::footprint(piece->solid);
        if (!geom::contains(shape, at)) continue;
        const bool inside = geom::contains(shape, at + qv_base::Vec2{0.12f, 0.12f}) &&
                            geom::contains(shape, at - qv_base::Vec2{0.12f, 0.12f});
        return inside ? color_of(*piece) : Color{15, 15, 15};
    }
    constexpr std::array<Color, 3> markers = {{{255, 255, 255}, {255, 40, 40}, {40, 255, 90}}};
    for (std::size_t i = 0; i < markers.size(); ++i)
        if (length(layout.markers[i] - at) < 0.45f) return markers[i];
    for (const arena::Zone& zone : layout.zones)
        if (geom::contains(zone.shape, at)) return zones[std::size_t(zone.kind)];
    return floors[std::size_t(layout.biome)];
}

struct Picture {
    std::size_t width, height;
    std::vector<Color> pixels;

    Picture(std::size_t columns, std::size_t rows)
        : width(columns), height(rows), pixels(columns * rows, Color{96, 96, 96}) {}

    Color& at(std::size_t x, std::size_t y) { return pixels[y * width + x]; }

    void save(const std::string& path) const {
        std::ofstream file(path, std::ios::binary);
        file << fmt::format("P6\n{} {}\n255\n", width, height);
        for (const Color& pixel : pixels) file.write(reinterpret_cast<const char*>(pixel.data()), 3);
    }
};

}  // namespace qv_sim
