// What the layout templates produce: a table of every variant, and a sheet with the rooms seen from above.
//
//   bench_qv_sim_rooms [SEEDS [SHEET.ppm [SEED OF THE SHEET [BIOME or all [FOLDER]]]]]
//
// The sheet shows a single biome larger; a row is a variant in a corner, at an edge and in the middle of a face of the
// Cube. Dark things hide a standing fighter, light ones can be jumped on. Dots: white is the start, red the firearm,
// green the medkit. FOLDER replaces the built-in configuration: with assets/config you see what you have just written.
//
// The table, on average over the rooms that the seeds make of a variant:
//   at once    rooms whose first attempt was good; the usual fault of the others is at the end of the line
//   bare       rooms that had to stay empty
//   share      of the floor under obstacles
//   full, low  covers that hide a standing fighter, or only a crouched one
//   top        the height of the highest thing
//   crossed    rooms with a clear view from a gate to the one across
//   far gates  gates without cover within 6 m
//   watched    gates that see the start
//   sight      how far a fighter sees; `longest` is the longest line
//   alike      how much of the covered floor two seeds in a row have in common: the highest share of corners, edges and
//              middles. Half is the limit

#include "qv_sim/worldgen/rooms.hpp"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <fmt/format.h>
#include <map>
#include <ranges>
#include <span>
#include <string>
#include <vector>

#include "qv_cube/geometry.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/worldgen/draft.hpp"
#include "room_picture.hpp"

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

constexpr std::uint8_t bit_of(arena::Cover cover) { return static_cast<std::uint8_t>(1u << std::size_t(cover)); }
constexpr std::uint8_t full = bit_of(arena::Cover::Full), low = bit_of(arena::Cover::Low);

bool is_hidden(const arena::Layout& layout, Vec2 at) {
    return std::ranges::any_of(layout.pieces, [&](const arena::Piece& piece) {
        return piece.cover == arena::Cover::Full && geom::contains(geom::footprint(piece.solid), at);
    });
}

bool is_in_view(const arena::Layout& layout, Vec2 from, Vec2 to) {
    constexpr int steps = 100;
    for (int i = 0; i <= steps; ++i)
        if (is_hidden(layout, from + (to - from) * (static_cast<float>(i) / steps))) return false;
    return true;
}

// How far a fighter sees between full covers, from places away from the walls: on average, and at the most.
struct Sight {
    float typical = 0, longest = 0;
};
Sight measure_sight(const arena::Layout& layout, float flat) {
    constexpr float margin = 4, stride = 2, step = 0.25f;
    const auto seen = [&](Vec2 from, Vec2 way) {
        float distance = 0;
        for (Vec2 at = from; at.x >= 0 && at.y >= 0 && at.x <= flat && at.y <= flat; at = at + way * step) {
            if (is_hidden(layout, at)) break;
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

// Things that stand together are one cover, as good as its best part. Returns the classes found in each.
std::vector<std::uint8_t> covers_of(const arena::Layout& layout) {
    constexpr float together = 0.3f;
    struct Clump {
        std::vector<geom::Footprint> shapes;
        std::uint8_t classes = 0;
    };
    std::vector<Clump> clumps;
    for (const arena::Piece& piece : layout.pieces) {
        Clump grown{{geom::footprint(piece.solid)}, bit_of(piece.cover)};
        std::erase_if(clumps, [&](const Clump& clump) {
            const bool touches = std::ranges::any_of(
                clump.shapes, [&](const geom::Footprint& s) { return geom::gap(s, grown.shapes.front()) < together; });
            if (touches) {
                grown.shapes.insert(grown.shapes.end(), clump.shapes.begin(), clump.shapes.end());
                grown.classes |= clump.classes;
            }
            return touches;
        });
        clumps.push_back(std::move(grown));
    }
    std::vector<std::uint8_t> classes;
    for (const Clump& clump : clumps) classes.push_back(clump.classes);
    return classes;
}

// Sums over many rooms of a variant.
struct Figures {
    float rooms = 0, at_once = 0, bare = 0;
    float share = 0;                       // of the floor under obstacles
    float full = 0, low = 0, top = 0;      // covers, and the height of the highest
    float crossed = 0;                     // rooms with a clear view from a gate to the one across
    float far_gates = 0;                   // gates without cover within 6 m
    float watched = 0;                     // gates that see the spawn point
    std::map<qv_cube::Room, float> alike;  // with the room of the seed before
    Sight sight;
    std::map<std::string_view, int> faults;  // of first attempts
};

void add_gates(const arena::Layout& layout, float flat, Figures& sum) {
    constexpr float near = 6;
    const float middle = flat / 2;
    const std::array<Vec2, 4> gates = {{{0, middle}, {flat, middle}, {middle, 0}, {middle, flat}}};
    sum.crossed += is_in_view(layout, gates[0], gates[1]) || is_in_view(layout, gates[2], gates[3]);
    for (Vec2 gate : gates) {
        sum.watched += is_in_view(layout, gate, layout.markers[std::size_t(arena::Marker::Spawn)]);
        sum.far_gates += std::ranges::none_of(layout.pieces, [&](const arena::Piece& piece) {
            return piece.cover != arena::Cover::Platform && geom::gap(geom::footprint(piece.solid), gate) < near;
        });
    }
}

Figures measure(const config::Config& config, config::Biome biome, std::uint8_t variant, int seeds) {
    Figures sum;
    const float flat = config.arena.room_flat_size;
    std::map<qv_cube::Room, worldgen::Cover> before;
    for (int seed = 0; seed < seeds; ++seed)
        for (const qv_cube::Room room : sample_rooms()) {
            const worldgen::Room built =
                worldgen::generate_room(3, config, room, biome, variant, static_cast<std::uint64_t>(seed));
            ++sum.rooms;
            sum.at_once += built.attempts == 1;
            if (built.attempts > 1) ++sum.faults[built.refused];
            sum.bare += built.layout.pieces.empty();
            if (seed >= 100) continue;  // enough for the rest

            worldgen::Cover cover(flat);
            float top = 0;
            for (const arena::Piece& piece : built.layout.pieces) {
                cover.add(geom::footprint(piece.solid));
                top = std::max(top, geom::top(piece.solid));
            }
            sum.share += cover.share();
            if (const auto last = before.find(room); last != before.end()) {
                std::size_t both = 0;
                for (std::size_t cell = 0; cell < cover.layers.size(); ++cell)
                    both += cover.layers[cell] != 0 && last->second.layers[cell] != 0;
                sum.alike[room] +=
                    static_cast<float>(both) / static_cast<float>(cover.covered + last->second.covered - both);
            }
            before.insert_or_assign(room, cover);
            sum.top += top;
            for (const std::uint8_t classes : covers_of(built.layout)) {
                sum.full += (classes & full) != 0;
                sum.low += (classes & (full | low)) == low;
            }
            add_gates(built.layout, flat, sum);
            const Sight sight = measure_sight(built.layout, flat);
            sum.sight.typical += sight.typical;
            sum.sight.longest += sight.longest;
        }
    return sum;
}

std::string_view usual_fault(const Figures& sum) {
    const auto usual = std::ranges::max_element(sum.faults, {}, [](const auto& fault) { return fault.second; });
    return usual == sum.faults.end() ? std::string_view{} : usual->first;
}

void print_table(const config::Config& config, std::span<const std::size_t> biomes, int seeds) {
    fmt::print("{:<14} {:<14} {:>7} {:>4} {:>6} {:>5} {:>5} {:>6} {:>8} {:>9} {:>8} {:>6} {:>8} {:>6}\n", "biome",
               "variant", "at once", "bare", "share", "full", "low", "top", "crossed", "far gates", "watched", "sight",
               "longest", "alike  usual fault");
    for (const std::size_t biome : biomes)
        for (std::size_t variant = 0; variant < config.templates[biome].variants.size(); ++variant) {
            const Figures sum =
                measure(config, static_cast<config::Biome>(biome), static_cast<std::uint8_t>(variant), seeds);
            const float looked_at = std::min(sum.rooms, 300.0f);
            fmt::print(
                "{:<14} {:<14} {:6.1f}% {:4} {:5.1f}% {:5.1f} {:5.1f} {:5.1f}m {:7.0f}% {:9.2f} {:8.2f} {:5.1f}m "
                "{:7.1f}m {:5.0f}%  {}\n",
                qv_base::name_of(static_cast<config::Biome>(biome)), config.templates[biome].variants[variant].name,
                100 * sum.at_once / sum.rooms, sum.bare, 100 * sum.share / looked_at, sum.full / looked_at,
                sum.low / looked_at, sum.top / looked_at, 100 * sum.crossed / looked_at, sum.far_gates / looked_at,
                sum.watched / looked_at, sum.sight.typical / looked_at, sum.sight.longest / looked_at,
                300 * std::ranges::max(sum.alike | std::views::values) / (looked_at - 3), usual_fault(sum));
        }
}

// A row for each biome. In it each variant stands in a corner, at an edge and in the middle of a face.
void draw_sheet(const config::Config& config, std::span<const std::size_t> biomes, const std::string& path,
                std::uint64_t seed) {
    constexpr std::size_t kinds = 3, variants = 4;
    const bool is_large = biomes.size() == 1;  // then each variant has a row
    const std::size_t side = is_large ? 320 : 120, gap = 4, columns = is_large ? kinds : kinds * variants;
    const std::size_t rows = is_large ? variants : biomes.size();
    const std::size_t width = columns * (side + gap), height = rows * (side + gap);
    Picture picture(width, height);
    for (std::size_t i = 0; i < rows * columns; ++i) {
        const std::size_t biome = biomes[i / (kinds * variants)], variant = i / kinds % variants;
        if (variant >= config.templates[biome].variants.size()) continue;
        const worldgen::Room room =
            worldgen::generate_room(3, config, sample_rooms()[i % kinds], static_cast<config::Biome>(biome),
                                    static_cast<std::uint8_t>(variant), seed);
        for (std::size_t y = 0; y < side; ++y)
            for (std::size_t x = 0; x < side; ++x) {
                const float scale = config.arena.room_flat_size / static_cast<float>(side);
                const Vec2 at{(static_cast<float>(x) + 0.5f) * scale, (static_cast<float>(y) + 0.5f) * scale};
                picture.at(i % columns * (side + gap) + x, i / columns * (side + gap) + y) =
                    color_at(room.layout, config.arena, at);
            }
    }
    picture.save(path);
}

}  // namespace

int main(int argc, char** argv) {
    const auto word = [&](int i, const char* otherwise) { return argc > i ? argv[i] : otherwise; };
    config::Documents config;
    if (argc > 5) {
        auto read = config::read_folder(argv[5]);
        if (!read) return fmt::print("{}\n", config::to_text(read.error())), 1;
        config = std::move(*read);
    } else {
        config = config::embedded();
    }
    std::vector<std::size_t> biomes;
    const std::string_view wanted = word(4, "all");
    for (std::size_t biome = 0; biome < config::biome_count; ++biome)
        if (wanted == "all" || wanted == qv_base::name_of(static_cast<config::Biome>(biome))) biomes.push_back(biome);
    if (biomes.empty()) return fmt::print("no such biome\n"), 1;

    if (const int seeds = std::atoi(word(1, "100")); seeds > 0) print_table(config, biomes, seeds);
    if (argc > 2) draw_sheet(config, biomes, argv[2], std::strtoull(word(3, "1"), nullptr, 10));
}
