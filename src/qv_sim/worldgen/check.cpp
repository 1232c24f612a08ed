#include "qv_sim/worldgen/check.hpp"

#include <algorithm>

#include "qv_sim/nav/walk.hpp"
#include "qv_sim/worldgen/draft.hpp"

namespace qv_sim::worldgen {

namespace {

constexpr config::Span obstacle_share = {0.06f, 0.30f};
constexpr int least_full_covers = 2;
constexpr float least_between_items = 4.0f;

Vec2 at(const arena::Layout& layout, arena::Marker marker) { return layout.markers[std::size_t(marker)]; }

std::string_view walk_fault(const arena::Layout& layout, const nav::Grid& grid, const std::array<map::Wall, 4>& walls) {
    const Vec2 spawn = at(layout, arena::Marker::Spawn);
    const std::vector<bool> anywhere = nav::reachable_cells(grid, spawn);
    const std::vector<bool> unburnt = nav::reachable_cells(grid, spawn, config::ZoneKind::Lava);
    for (const std::vector<bool>* reachable : {&anywhere, &unburnt}) {
        for (std::size_t side = 0; side < walls.size(); ++side)
            if (!nav::reaches_exit(grid, *reachable, walls[side], static_cast<map::RoomSide>(side)))
                return nav::exit_name(walls[side], static_cast<map::RoomSide>(side));
        if (!nav::reaches(grid, *reachable, at(layout, arena::Marker::Firearm))) return "no way to the firearm";
        if (!nav::reaches(grid, *reachable, at(layout, arena::Marker::Medkit))) return "no way to the medkit";
    }
    for (std::size_t i = 0; i < grid.cells.size(); ++i)
        if (grid.cells[i].free && !anywhere[i]) return "a part of the floor is shut off";
    return {};
}

std::string_view item_fault(const arena::Layout& layout, const nav::Grid& grid, const RoomLimits& limits) {
    const Vec2 spawn = at(layout, arena::Marker::Spawn);
    const Vec2 firearm = at(layout, arena::Marker::Firearm), medkit = at(layout, arena::Marker::Medkit);
    for (Vec2 item : {firearm, medkit}) {
        if (length(item - spawn) < limits.least_from_spawn) return "an item lies by the spawn point";
        if (nav::zone_at(grid, item) == config::ZoneKind::Lava) return "an item lies in lava";
    }
    return length(firearm - medkit) < least_between_items ? "the items lie together" : std::string_view{};
}

std::string_view cover_fault(const arena::Layout& layout, float flat) {
    const Vec2 spawn = at(layout, arena::Marker::Spawn);
    Cover cover(flat);
    for (const arena::Piece& piece : layout.pieces) {
        const geom::Footprint shape = geom::footprint(piece.solid);
        if (geom::gap(shape, spawn) < spawn_pocket_radius) return "an obstacle in the spawn pocket";
        cover.add(shape);
    }
    if (cover.share() < obstacle_share.from) return too_few_obstacles;
    if (cover.share() > obstacle_share.to) return "too many obstacles";
    const auto full = std::ranges::count(layout.pieces, arena::Cover::Full, &arena::Piece::cover);
    return full < least_full_covers ? "too few full covers" : std::string_view{};
}

std::string_view zone_fault(const arena::Layout& layout, float flat, const RoomLimits& limits) {
    const Vec2 spawn = at(layout, arena::Marker::Spawn);
    Cover cover(flat);
    for (const arena::Zone& zone : layout.zones) {
        cover.add(zone.shape);
        if (is_harmful(zone.kind) && geom::gap(zone.shape, spawn) < spawn_pocket_radius)
            return "harm in the spawn pocket";
        for (const arena::Zone& other : layout.zones)
            if (other.kind != zone.kind && geom::gap(zone.shape, other.shape) <= 0) return "zones of two kinds overlap";
    }
    if (cover.share() < limits.zone_share.from) return "too little floor in zones";
    return cover.share() > limits.zone_share.to ? "too much floor in zones" : std::string_view{};
}

}  // namespace

std::string_view fault(const arena::Layout& layout, const nav::Grid& grid, const std::array<map::Wall, 4>& walls,
                       const RoomLimits& limits) {
    if (limits.needs_cover) {
        if (auto why = cover_fault(layout, grid.flat); !why.empty()) return why;
        if (auto why = zone_fault(layout, grid.flat, limits); !why.empty()) return why;
    }
    if (auto why = item_fault(layout, grid, limits); !why.empty()) return why;
    return walk_fault(layout, grid, walls);
}

}  // namespace qv_sim::worldgen
