// What the layout templates give: a table of every variant, and a sheet with the rooms seen from above.
//
//   bench_qv_sim_rooms [SEEDS [SHEET.ppm [SEED OF THE SHEET]]]

#include "qv_sim/worldgen/rooms.hpp"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <fstream>
#include <map>
#include <string>

#include "qv_cube/geometry.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/worldgen/draft.hpp"

namespace {

using namespace qv_sim;
using qv_base::Vec2;

// One room of each kind on the Cube 3×3×3.
std::array<qv_cube::Room, 3> sample_rooms() {
    const qv_cube::Geometry& geometry = qv_cube::geometry(3);
    std::array<qv_cube::Room, 3> rooms{};
    for (std::size_t kind = 0; kind < rooms.size(); ++kind)
        for (qv_cube::Room room = 0; room < geometry.room_blocks.size(); ++room)
            if (geometry.block_kinds[geometry.room_blocks[room]] == static_cast<qv_cube::BlockKind>(kind)) {
                rooms[kind] = room;
                break;
            }
    return rooms;
}

// How far one sees between full covers, from places away from the walls: on average, and at the most.
struct Sight {
    float typical = 0, longest = 0;
};
Sight measure_sight(const arena::Layout& layout, float flat) {
    constexpr float margin = 4, stride = 2, step = 0.25f;
    const auto seen = [&](Vec2 from, Vec2 way) {
        float distance = 0;
        for (Vec2 at = from; at.x >= 0 && at.y >= 0 && at.x <= flat && at.y <= flat; at = at + way * step) {
            const bool hidden = std::ranges::any_of(layout.pieces, [&](const arena::Piece& piece) {
                return piece.cover == arena::Cover::Full && geom::contains(geom::footprint(piece.solid), at);
            });
            if (hidden) break;
            distance += step;
        }
        return distance;
    };
    Sight sight;
    int lines = 0;
    for (float u = margin; u <= flat - margin; u += stride)
        for (float v = margin; v <= flat - margin; v += stride)
            for (const Vec2 way : {Vec2{1, 0}, Vec2{0, 1}, Vec2{0.7071f, 0.7071f}, Vec2{0.7071f, -0.7071f}}) {
                const float length = seen({u, v}, way) + seen({u, v}, way * -1);
                sight.typical += length;
                sight.longest = std::max(sight.longest, length);
                ++lines;
            }
    sight.typical /= static_cast<float>(lines);
    return sight;
}

struct Figures {
    int rooms = 0, at_once = 0, bare = 0;
    float share = 0, full = 0, low = 0;
    Sight sight;
};

Figures measure(const config::Config& config, config::Biome biome, std::uint8_t variant, int seeds) {
    Figures sum;
    const float flat = config.arena.room_flat_size;
    for (int seed = 0; seed < seeds; ++seed)
        for (const qv_cube::Room room : sample_rooms()) {
            const worldgen::Room built =
                worldgen::generate_room(3, config, room, biome, variant, static_cast<std::uint64_t>(seed));
            worldgen::Cover cover(flat);
            for (const arena::Piece& piece : built.layout.pieces) cover.add(geom::footprint(piece.solid));
            ++sum.rooms;
            sum.at_once += built.builds == 1;
            sum.bare += built.layout.pieces.empty();
            sum.share += cover.share();
            sum.full +=
                static_cast<float>(std::ranges::count(built.layout.pieces, arena::Cover::Full, &arena::Piece::cover));
            sum.low +=
                static_cast<float>(std::ranges::count(built.layout.pieces, arena::Cover::Low, &arena::Piece::cover));
            if (seed < 10) {
                const Sight sight = measure_sight(built.layout, flat);
                const auto measured = static_cast<float>(std::min(seeds, 10) * 3);
                sum.sight.typical += sight.typical / measured;
                sum.sight.longest += sight.longest / measured;
            }
        }
    return sum;
}

void print_table(const config::Config& config, int seeds) {
    fmt::print("{:<14} {:<16} {:>8} {:>5} {:>6} {:>5} {:>5} {:>7} {:>7}\n", "biome", "variant", "at once", "bare",
               "share", "full", "low", "sight", "longest");
    for (std::size_t biome = 0; biome < config::biome_count; ++biome)
        for (std::size_t variant = 0; variant < config.templates[biome].variants.size(); ++variant) {
            const auto f =
                measure(config, static_cast<config::Biome>(biome), static_cast<std::uint8_t>(variant), seeds);
            const auto rooms = static_cast<float>(f.rooms);
            fmt::print("{:<14} {:<16} {:7.1f}% {:5} {:5.1f}% {:5.1f} {:5.1f} {:6.1f}m {:6.1f}m\n",
                       qv_base::name_of(static_cast<config::Biome>(biome)),
                       config.templates[biome].variants[variant].name, 100 * static_cast<float>(f.at_once) / rooms,
                       f.bare, 100 * f.share / rooms, f.full / rooms, f.low / rooms, f.sight.typical, f.sight.longest);
        }
}

using Color = std::array<unsigned char, 3>;

constexpr std::array<Color, config::biome_count> floors = {{{96, 110, 70},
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
constexpr std::array<Color, config::zone_kind_count> zones = {{{60, 130, 50},
                                                               {70, 150, 190},
                                                               {240, 100, 30},
                                                               {190, 110, 200},
                                                               {240, 220, 60},
                                                               {10, 8, 20},
                                                               {120, 220, 240},
                                                               {200, 210, 150}}};

// Lighter is higher; a hue of its own for every prop.
Color color_of(const arena::Piece& piece) {
    const auto hash = static_cast<unsigned>(piece.prop) * 2654435761u;
    const float height = std::min(geom::top(piece.solid) / 4, 1.0f);
    Color color{};
    for (unsigned i = 0; i < 3; ++i)
        color[i] = static_cast<unsigned char>(60 + 110 * height + static_cast<float>((hash >> (8 * i + 4)) % 70));
    return color;
}

Color color_at(const arena::Layout& layout, float flat, Vec2 at) {
    if (at.x < 0.25f || at.y < 0.25f || at.x > flat - 0.1f || at.y > flat - 0.1f) return {20, 20, 20};
    for (auto piece = layout.pieces.rbegin(); piece != layout.pieces.rend(); ++piece) {
        const geom::Footprint shape = geom::footprint(piece->solid);
        if (!geom::contains(shape, at)) continue;
        const Color color = color_of(*piece);
        const bool rim =
            !geom::contains(shape, at + Vec2{0.15f, 0.15f}) || !geom::contains(shape, at - Vec2{0.15f, 0.15f});
        return rim ? Color{15, 15, 15} : color;
    }
    constexpr std::array<Color, 3> markers = {{{255, 255, 255}, {255, 40, 40}, {40, 255, 90}}};
    for (std::size_t i = 0; i < markers.size(); ++i)
        if (length(layout.markers[i] - at) < 0.45f) return markers[i];
    for (const arena::Zone& zone : layout.zones)
        if (geom::contains(zone.shape, at)) return zones[std::size_t(zone.kind)];
    return floors[std::size_t(layout.biome)];
}

// Four variants a row, each in a corner, at an edge and in the middle of a face.
void draw_sheet(const config::Config& config, const std::string& path, std::uint64_t seed) {
    constexpr int side = 120, columns = 12;
    const float flat = config.arena.room_flat_size;
    const int rows = static_cast<int>(config::biome_count);
    std::string picture(static_cast<std::size_t>(side * columns * side * rows * 3), '\0');
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const auto& variants = config.templates[static_cast<std::size_t>(row)].variants;
            const auto variant = static_cast<std::uint8_t>(column / 3);
            if (variant >= variants.size()) continue;
            const worldgen::Room room =
                worldgen::generate_room(3, config, sample_rooms()[static_cast<std::size_t>(column % 3)],
                                        static_cast<config::Biome>(row), variant, seed);
            for (int y = 0; y < side; ++y)
                for (int x = 0; x < side; ++x) {
                    const Vec2 at{(static_cast<float>(x) + 0.5f) * flat / side,
                                  (static_cast<float>(y) + 0.5f) * flat / side};
                    const Color color = color_at(room.layout, flat, at);
                    const auto pixel = static_cast<std::size_t>((row * side + y) * side * columns + column * side + x);
                    std::copy(color.begin(), color.end(), picture.begin() + static_cast<std::ptrdiff_t>(3 * pixel));
                }
        }
    std::ofstream(path, std::ios::binary) << fmt::format("P6\n{} {}\n255\n", side * columns, side * rows) << picture;
}

}  // namespace

int main(int argc, char** argv) {
    const auto config = config::shared();
    print_table(*config, argc > 1 ? std::atoi(argv[1]) : 100);
    if (argc > 2) draw_sheet(*config, argv[2], argc > 3 ? std::strtoull(argv[3], nullptr, 10) : 1);
}
