#include "qv_show/rooms/lamps/lamps.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "qv_base/table.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec2;
using engine::render::Lamp;
using qv_cube::Room;

constexpr float ring_radius = 11.5f, arm = 7.5f;
constexpr float askew = 0.4f;  // radians: lights each side of things that stand square in the room differently

struct Rule {
    float height, width, lens;  // of the casing; how much of its width glows
    float lumens, range;
    float inner_angle, outer_angle;
};
constexpr qv_base::Table<Fitting, Rule> rules{{
    {0.35f, 1.1f, 0.9f, 2.35e7f, 30, 0.95f, 1.2f},   // great
    {0.3f, 0.55f, 0.85f, 9.5e6f, 17, 0.75f, 1.35f},  // small
    {0.22f, 0.35f, 0.8f, 1.6e5f, 6, 0.5f, 1.2f},     // gate
}};
constexpr const Rule& rule_of(Fitting fitting) { return rules[fitting]; }

Lamp spot(const Arena& arena, Room room, Fitting fitting, Vec3 at, Vec3 towards) {
    const Rule& rule = rule_of(fitting);
    return {.position = at,
            .colour = linear(look_of(arena.layouts[room].biome).light) * 0.4f + Vec3{0.6f, 0.6f, 0.6f},
            .lumens = rule.lumens,
            .range = rule.range,
            .radius = fitting == Fitting::gate ? 0.35f : 8,  // so that crowns right below aren't overexposed
            .spot = true,
            .direction = engine::normalized(towards - at),
            .inner_angle = rule.inner_angle,
            .outer_angle = rule.outer_angle};
}

const std::array<Vec2, 4> arms{{{std::cos(askew), std::sin(askew)},
                                {-std::cos(askew), -std::sin(askew)},
                                {-std::sin(askew), std::cos(askew)},
                                {std::sin(askew), -std::cos(askew)}}};

// `way`: the direction of the lamp's arm, zero for the lamp in the middle.
Vec3 hung(const Arena& arena, Room room, Vec2 way) {
    const float middle = arena.shape.room_size / 2;
    return to_block(arena.frames[room], Vec3{middle + way.x * arm, middle + way.y * arm, lamp_height});
}
// Points at the floor `out` metres from the middle, along `way`.
Lamp over_floor(const Arena& arena, Room room, Fitting fitting, Vec2 way, float out) {
    const float middle = arena.shape.room_size / 2;
    const Vec3 floor = to_block(arena.frames[room], Vec3{middle + way.x * out, middle + way.y * out, 0});
    return spot(arena, room, fitting, hung(arena, room, way), floor);
}

// Beside a gate, below the top of its post.
struct GateLamp {
    Vec3 at, down, towards;
};
std::vector<GateLamp> places_at_gates(const Arena& arena, Room room) {
    constexpr float from_end = 0.45f, from_top = 0.45f, out = 0.2f;
    // Some rooms are closed by walls that stand in front of their gates.
    const auto is_closed = [&](const GateEnd& end) {
        const Vec3 foot = to_room(arena.frames[room], end.foot);
        const Vec2 border{std::clamp(foot.x, 0.0f, arena.shape.room_size),
                          std::clamp(foot.y, 0.0f, arena.shape.room_size)};
        return std::ranges::any_of(arena.layouts[room].pieces, [&](const qv_sim::arena::Piece& piece) {
            return contains(footprint(piece.solid), border);
        });
    };
    std::vector<GateLamp> places;
    for (const GateEnd& end : gate_ends(arena, room)) {
        if (is_closed(end)) continue;
        const Vec3 face = end.inwards * (qv_sim::arena::wall_half_thickness + out);
        const Vec3 at = end.foot - end.to_gate * from_end + end.up * (arena.config.wall_height - from_top) + face;
        places.push_back({at, end.up * -1, end.foot + end.to_gate * 1.6f + end.inwards * 1.4f});
    }
    return places;
}

// A can that hangs with its open end down.
void add_can(LampMeshes& meshes, Fitting fitting, Vec3 at, Vec3 down) {
    const Rule& rule = rule_of(fitting);
    const Vec3 side = engine::normalized(cross(down, std::abs(down.x) < 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0}));
    const engine::Affine turned{side, down, cross(side, down), at};
    const auto add = [&](Mesh& into, float radius, float half_height, Vec3 offset) {
        Mesh can = engine::asset::cylinder(radius, half_height, fitting == Fitting::great ? 24 : 8);
        for (Vec3& position : can.positions) position = turned.point(position) + offset;
        for (Vec3& normal : can.normals) normal = turned.point(normal) - at;
        brenic_api::join(into, std::move(can));
    };
    add(meshes.casing, rule.width / 2, rule.height / 2, {});
    add(meshes.lens, rule.width / 2 * rule.lens, 0.01f, down * (rule.height / 2 + 0.01f));
}

LampMeshes finished(LampMeshes meshes) {
    return {brenic_api::finished(std::move(meshes.casing)), brenic_api::finished(std::move(meshes.lens))};
}

}  // namespace

Lamp great_lamp_of(const Arena& arena, Room room) {
    return over_floor(arena, room, Fitting::great, arms.front(), 2.5f);
}

Lamp even_lamp_of(const Arena& arena, Room room) {
    Lamp lamp = over_floor(arena, room, Fitting::great, {}, 0);
    lamp.lumens = 6e6f;
    lamp.range = 45;
    return lamp;
}

std::vector<HungLamp> lamps_of(const Arena& arena, Room room) {
    std::vector<HungLamp> lamps{{Fitting::great, great_lamp_of(arena, room)}};
    for (const Vec2 way : std::span(arms).subspan(1))
        lamps.push_back({Fitting::small, over_floor(arena, room, Fitting::small, way, 3)});
    for (const GateLamp& lamp : places_at_gates(arena, room))
        lamps.push_back({Fitting::gate, spot(arena, room, Fitting::gate, lamp.at, lamp.towards)});
    return lamps;
}

std::vector<Lamp> lava_light(const Arena& arena, Room room) {
    constexpr float apart = 7, above = 1.2f;
    std::vector<Lamp> lamps;
    for (const auto& zone : arena.layouts[room].zones) {
        if (zone.kind != qv_sim::config::ZoneKind::Lava) continue;
        const auto* rect = std::get_if<qv_sim::geom::Rect>(&zone.shape);
        const Vec2 middle = rect ? (rect->min + rect->max) * 0.5f : std::get<qv_sim::geom::Disc>(zone.shape).center;
        const Vec3 at = to_block(arena.frames[room], Vec3{middle.x, middle.y, above});
        if (std::ranges::any_of(lamps, [&](const Lamp& lamp) { return distance(lamp.position, at) < apart; })) continue;
        lamps.push_back({.position = at, .colour = {1, 0.36f, 0.07f}, .lumens = 5e5f, .range = 6.5f, .radius = 2});
    }
    return lamps;
}

engine::Transform place_of_ring(const Arena& arena, Room room) {
    const auto& frame = arena.frames[room];
    const Vec3 middle = hung(arena, room, {}), x = engine::normalized(hung(arena, room, arms.front()) - middle);
    const Vec3 up =
        engine::normalized(middle - to_block(frame, Vec3{arena.shape.room_size / 2, arena.shape.room_size / 2, 0}));
    return {middle, engine::rotation_of({x, up, cross(x, up), {}})};
}

Lamp as_point(Lamp lamp) {
    lamp.spot = false;
    lamp.radius = 0.6f;
    return lamp;
}

std::vector<Lamp> wide_lamps_of(const Arena& arena, Room room) {
    constexpr float aside = 6, middle_share = 0.4f, share = 0.15f;
    Lamp lamp = even_lamp_of(arena, room);
    lamp.inner_angle = 1;
    lamp.outer_angle = 1.45f;
    std::vector<Lamp> lamps(5, lamp);
    lamps[0].lumens *= middle_share;
    lamps[0].range = 30;
    const auto& frame = arena.frames[room];
    const Vec3 origin = to_block(frame, Vec3{});
    for (std::size_t i = 1; i < lamps.size(); ++i) {
        const Vec3 way{i < 3 ? aside : -aside, i % 2 == 0 ? aside : -aside, 0};
        lamps[i].position += to_block(frame, way) - origin;
        lamps[i].lumens *= share;
        lamps[i].range = 20;
    }
    return lamps;
}

LampMeshes ring_of_lamps() {
    using engine::asset::box, engine::asset::torus;
    LampMeshes meshes;
    using brenic_api::join;
    join(meshes.casing, torus(ring_radius, 0.14f, 60, 4));
    join(meshes.casing, box({ring_radius, 0.05f, 0.05f}));
    join(meshes.casing, box({0.05f, 0.05f, ring_radius}));
    constexpr Vec3 down{0, -1, 0};
    add_can(meshes, Fitting::great, Vec3{arm, 0, 0} + down * 0.15f, down);
    for (const Vec3 way : {Vec3{}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}})
        add_can(meshes, Fitting::small, way * arm + down * 0.12f, down);
    return finished(std::move(meshes));
}

Mesh ring_line(bool bold) {
    Mesh line = engine::asset::torus(ring_radius, bold ? 0.08f : 0.049f, 60, 4);
    for (Vec3& position : line.positions) position.y -= 0.105f;
    return brenic_api::finished(std::move(line));
}

LampMeshes lamps_at_gates(const Arena& arena, Room room) {
    LampMeshes meshes;
    for (const GateLamp& lamp : places_at_gates(arena, room)) add_can(meshes, Fitting::gate, lamp.at, lamp.down);
    return finished(std::move(meshes));
}

}  // namespace qv_show::rooms
