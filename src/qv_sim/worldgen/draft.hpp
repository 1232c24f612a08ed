#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/geom/footprint.hpp"
#include "qv_sim/rng/stream.hpp"

// A room while it is being furnished, in the coordinates of the template: what has been laid, and what must stay free.
namespace qv_sim::worldgen {

using qv_base::Vec2;
using rng::Stream;

inline constexpr float spawn_pocket_radius = 2.5f;  // around the spawn point
inline constexpr float approach_radius = 3.0f;      // around the middle of a gate
inline constexpr float item_radius = 1.0f;          // around the first firearm and the medkit
inline constexpr float edge_strip = 1.5f;           // along all four sides
inline constexpr float item_gap = 4.5f;             // from the firearm to the medkit, when they are laid
inline constexpr float item_margin = 2.0f;          // from the edges of the floor to an item
inline constexpr float item_spawn_reserve = 0.5f;   // beyond the least distance that the document asks for

inline constexpr int tries = 24;
inline constexpr int tries_apart = 96;
inline constexpr int tries_item = 256;

// How much of a floor something covers, counted by cells of half a metre.
struct Cover {
    explicit Cover(float flat);

    int side;
    std::vector<std::uint16_t> layers;  // by cell
    std::size_t covered = 0;

    std::size_t add(const geom::Footprint& shape);  // returns how many cells it newly covers
    void remove(const geom::Footprint& shape);
    float share() const { return static_cast<float>(covered) / static_cast<float>(layers.size()); }
};

struct Draft {
    Draft(float flat_size, Vec2 spawn, std::vector<Vec2> gate_centers);

    float flat;
    arena::Layout layout;
    std::array<bool, arena::marker_count> laid{};  // which markers have their place
    Vec2 drift;                                    // is added to every fixed place of the template
    std::vector<Vec2> gates;
    std::vector<geom::Disc> kept_free;  // of obstacles
    std::vector<geom::Lane> lanes;      // free of obstacles and zones

    struct Standing {
        geom::Footprint shape;
        std::uint32_t group;
    };
    std::vector<Standing> standing;  // by piece of the layout

    Vec2 spawn() const { return layout.markers[std::size_t(arena::Marker::Spawn)]; }
};

struct Item {
    const config::ItemTemplate* kind = nullptr;
    geom::Solid solid;  // its centre is over (0, 0)
};

// Whether an obstacle may stand somewhere: off the edges and all that is kept free, and `gap` away from the obstacles
// of other groups.
bool fits(const Draft& draft, const geom::Footprint& shape, std::uint32_t group, float gap);
bool put(Draft& draft, const Item& item, Vec2 at, std::uint32_t group, float gap);

bool is_harmful(config::ZoneKind kind);  // to those who stand in it

// The distance from a point to the nearest place that this kind of zone must not touch; below 0 inside such a place.
float zone_clearance(const Draft& draft, config::ZoneKind kind, Vec2 at);
bool zone_fits(const Draft& draft, config::ZoneKind kind, const geom::Footprint& shape);

Vec2 random_point(const config::Area& area, float flat, Stream& stream);
float draw(config::Span span, Stream& stream);
std::uint32_t draw(config::Count count, Stream& stream);
Vec2 random_offset(float most, Stream& stream);  // in a random direction, by at most `most`

// Lays the firearm or the medkit; false when the area has no spot that keeps the distances.
bool put_marker(Draft& draft, arena::Marker marker, const config::Area& area, float least_from_spawn, Stream& stream);

}  // namespace qv_sim::worldgen
