#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_base/count.hpp"
#include "qv_base/vec.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/geom/footprint.hpp"
#include "qv_sim/geom/solid.hpp"

// What stands and lies in a room. All places are in the coordinates of the room: (u, v) and the height over the floor.
namespace qv_sim::arena {

using qv_base::Vec2;
using qv_base::Vec3;

enum class Marker : std::uint8_t { Spawn, Firearm, Medkit };
inline constexpr std::size_t marker_count = qv_base::count_of<Marker>();

enum class Material : std::uint8_t { Plain, Crystal };  // shots bounce off crystal

// What a fighter can do behind it: stand, crouch, or only jump on top.
enum class Cover : std::uint8_t { Full, Low, Platform };
constexpr Cover cover_of(float height) {
    return height >= 1.8f ? Cover::Full : height >= 1.2f ? Cover::Low : Cover::Platform;
}

struct Piece {
    config::PropKind prop{};
    geom::Solid solid;
    Material material{};
    Cover cover{};

    friend bool operator==(const Piece&, const Piece&) = default;
};

struct Zone {
    config::ZoneKind kind{};
    geom::Footprint shape;

    friend bool operator==(const Zone&, const Zone&) = default;
};

// These have no collision and are only drawn.
struct Decoration {
    config::PropKind prop{};
    Vec2 at;
    float size = 1;
    std::uint32_t seed = 0;  // picks its look

    friend bool operator==(const Decoration&, const Decoration&) = default;
};

// Lists are in the order of the template that the room was built from.
struct Layout {
    config::Biome biome{};
    std::uint8_t variant = 0;
    std::array<Vec2, marker_count> markers{};  // by Marker
    std::vector<Piece> pieces;
    std::vector<Zone> zones;
    std::vector<Decoration> decorations;

    friend bool operator==(const Layout&, const Layout&) = default;
};

}  // namespace qv_sim::arena
