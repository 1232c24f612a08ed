#include "qv_sim/worldgen/placement.hpp"

#include <algorithm>
#include <array>
#include <utility>

namespace qv_sim::worldgen {

namespace {

// Both near sides of a room are seam walls, so u and v of a template can always be swapped.
constexpr std::array corner_placements = {Placement{}, Placement{.swap = true}};
constexpr std::array edge_placements_u = {Placement{}, Placement{.mirror_u = true}, Placement{.swap = true},
                                          Placement{.swap = true, .mirror_u = true}};
constexpr std::array edge_placements_v = {Placement{}, Placement{.mirror_v = true}, Placement{.swap = true},
                                          Placement{.swap = true, .mirror_v = true}};
constexpr auto centre_placements = [] {
    std::array<Placement, 8> all;
    for (std::size_t i = 0; i < all.size(); ++i) all[i] = {(i & 4) != 0, (i & 1) != 0, (i & 2) != 0};
    return all;
}();

geom::Footprint to_room(Placement placement, float flat, const geom::Footprint& shape) {
    if (const auto* disc = std::get_if<geom::Disc>(&shape)) {
        return geom::Disc{to_room(placement, flat, disc->center), disc->radius};
    }
    const auto& rect = std::get<geom::Rect>(shape);
    const Vec2 a = to_room(placement, flat, rect.min), b = to_room(placement, flat, rect.max);
    return geom::Rect{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
}

}  // namespace

std::span<const Placement> placements(const map::RoomFrame& frame) {
    if (frame.ridge[0] && frame.ridge[1]) return corner_placements;
    if (frame.ridge[0]) return edge_placements_v;
    if (frame.ridge[1]) return edge_placements_u;
    return centre_placements;
}

Vec2 to_room(Placement placement, float flat, Vec2 p) {
    if (placement.swap) std::swap(p.x, p.y);
    return {placement.mirror_u ? flat - p.x : p.x, placement.mirror_v ? flat - p.y : p.y};
}

Vec2 to_template(Placement placement, float flat, Vec2 p) {
    p = {placement.mirror_u ? flat - p.x : p.x, placement.mirror_v ? flat - p.y : p.y};
    if (placement.swap) std::swap(p.x, p.y);
    return p;
}

void transform_layout(Placement placement, float flat, arena::Layout& layout) {
    for (Vec2& marker : layout.markers) marker = to_room(placement, flat, marker);
    for (arena::Piece& piece : layout.pieces) {
        geom::Solid& solid = piece.solid;
        const Vec2 center = to_room(placement, flat, {solid.center.x, solid.center.y});
        solid.center = {center.x, center.y, solid.center.z};
        if (!placement.swap) continue;
        std::swap(solid.half.x, solid.half.y);
        if (solid.axis != 2) solid.axis = static_cast<std::uint8_t>(1 - solid.axis);
    }
    for (arena::Zone& zone : layout.zones) zone.shape = to_room(placement, flat, zone.shape);
    for (arena::Decoration& decoration : layout.decorations) decoration.at = to_room(placement, flat, decoration.at);
}

}  // namespace qv_sim::worldgen
