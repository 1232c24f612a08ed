#include "qv_show/rooms/zones/zones.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_show/rooms/floor/floor.hpp"
#include "qv_show/rooms/zones/grass_and_litter.hpp"
#include "qv_show/rooms/zones/patches.hpp"
#include "qv_show/rooms/zones/pools.hpp"
#include "qv_show/rooms/zones/shores.hpp"
#include "qv_show/rooms/zones/squares.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec2;
using engine::Vec3;
using qv_sim::arena::Arena;
using qv_sim::geom::Footprint;
using qv_sim::map::RoomFrame;

// Plates are drawn as they are; other zones merge with each other, or consist only of what grows there.
bool is_plate(ZoneKind kind) { return kind == ZoneKind::Track || kind == ZoneKind::Tile; }

// Aligns the edges of tracks that nearly line up.
Footprint aligned_track(const Footprint& track, const std::vector<qv_sim::arena::Zone>& zones) {
    constexpr float close = 0.3f;  // metres
    const auto* own = std::get_if<qv_sim::geom::Rect>(&track);
    if (!own) return track;
    qv_sim::geom::Rect out = *own;
    for (const auto& zone : zones) {
        const auto* other = std::get_if<qv_sim::geom::Rect>(&zone.shape);
        if (!other || zone.kind != ZoneKind::Track) continue;
        for (float Vec2::*axis : {&Vec2::x, &Vec2::y}) {
            if (std::abs(other->min.*axis - own->min.*axis) < close)
                out.min.*axis = std::min(out.min.*axis, other->min.*axis);
            if (std::abs(other->max.*axis - own->max.*axis) < close)
                out.max.*axis = std::max(out.max.*axis, other->max.*axis);
        }
    }
    return out;
}

// What the colour of a patch is multiplied by when seen from afar, `inside` metres from its edge. Includes its bank.
Vec3 tone_from_afar(ZoneKind kind, float inside) {
    const auto from = [&](Vec3 bank, Vec3 middle) { return bank + (middle - bank) * smooth(-0.3f, 0.4f, inside); };
    switch (kind) {
        case ZoneKind::Water:
            return from({1.6f, 0.4f, 0.3f}, Vec3{1, 1, 1} - Vec3{0.7f, 0.35f, 0.1f} * smooth(0.3f, 2, inside));
        case ZoneKind::Lava: return from({0.2f, 0.08f, 0.2f}, {1, 1, 1});
        // Blades are brighter than the ground below them.
        case ZoneKind::Grass: return from({3.3f, 2.8f, 2.4f}, {2.2f, 1.9f, 1.8f});
        case ZoneKind::DarkWell: return {0.02f, 0.02f, 0.02f};
        default: return {1, 1, 1};
    }
}

}  // namespace

ZoneMeshes zone_meshes(const Arena& arena, qv_cube::Room room, ZoneKind kind, std::optional<std::size_t> only) {
    const ZoneLook& look = zone_look(kind);
    const auto base = static_cast<std::uint32_t>(std::size_t{room} * 8 + static_cast<std::size_t>(kind));
    Patches patches{.frame = arena.frames[room], .look = look, .all = {}};
    std::size_t first = 0;
    const auto& zones = arena.layouts[room].zones;
    for (std::size_t i = 0; i < (only ? *only + 1 : zones.size()); ++i) {
        if (only == i) first = patches.all.size();
        if (zones[i].kind != kind) continue;
        const Footprint shape = kind == ZoneKind::Track ? aligned_track(zones[i].shape, zones) : zones[i].shape;
        Outline outline = outline_of(shape, arena.shape.room_size);
        if (outline.size() > 2)
            patches.all.push_back({std::move(outline), base * 1009 + static_cast<std::uint32_t>(patches.all.size())});
    }
    ZoneMeshes meshes;
    dress(arena, room, patches, first, meshes.dressing);
    if (is_plate(kind))
        for (std::size_t i = first; i < patches.all.size(); ++i)
            patches.lay(meshes.cap, i, patches.all[i].outline, look.lift);
    if (look.rim > 0 && !patches.all.empty()) {
        const Shore shore(arena, room, kind);
        add_pool_surface(arena, room, patches, shore, meshes.cap);
        add_shore_band(arena, patches, shore, meshes.rim);
        cover(arena, room, patches, shore, meshes.dressing);
    }
    if (kind == ZoneKind::Clearing)
        for (Mesh* mesh : {&meshes.cap, &meshes.rim}) add_ground_uvs(*mesh, arena.shape, arena.frames[room]);
    for (Mesh* mesh : {&meshes.cap, &meshes.rim, &meshes.dressing})
        if (!mesh->positions.empty()) *mesh = brenic_api::finished(std::move(*mesh));
    if (look.dressing == ZoneLook::Dressing::mist) {  // the shader enlarges its puffs
        const Vec3 more{look.most, look.most, look.most};
        meshes.dressing.bounds = {meshes.dressing.bounds.low - more, meshes.dressing.bounds.high + more};
    }
    return meshes;
}

Mesh coarse_zones(const Arena& arena, qv_cube::Room room, ZoneKind kind) {
    constexpr int corners = 8;
    constexpr float height = 0.08f, bank = 0.3f;
    const RoomFrame& frame = arena.frames[room];
    const float side = arena.shape.room_size;
    const Vec3 up = engine::normalized(to_block(frame, Vec3{0, 0, 1}) - to_block(frame, Vec3{}));
    Mesh mesh;
    const auto lay = [&](const Outline& outline, auto&& inside) {
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const Vec2 at : outline)
            brenic_api::add_vertex(mesh, to_block(frame, Vec3{at.x, at.y, height}), up,
                                   engine::with_w(tone_from_afar(kind, inside(at)), 1));
        for (std::uint32_t i = 2; i < outline.size(); ++i)
            brenic_api::add_triangle(mesh, first, first + i - 1, first + i);
    };
    const auto& zones = arena.layouts[room].zones;
    if (std::ranges::find(zones, kind, &qv_sim::arena::Zone::kind) == zones.end()) return mesh;
    if (is_plate(kind)) {
        for (const auto& zone : zones)
            if (zone.kind == kind) lay(outline_of(zone.shape, side, corners), [](Vec2) { return 1.0f; });
    } else {
        const Shore shore(arena, room, kind);
        const auto inside = [&](Vec2 at) { return shore.metres_into_cap(at); };
        Squares(
            side, [&](Vec2 at) { return inside(at) + bank; }, Squares::Size::coarse)
            .lay([&](const Outline& part) { lay(part, inside); });
    }
    return mesh;
}

}  // namespace qv_show::rooms
