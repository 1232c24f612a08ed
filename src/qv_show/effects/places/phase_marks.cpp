#include "qv_show/effects/places/phase_marks.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/rooms/floor/drifts.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/game/wall_phase.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::scene::Drawn;
using engine::scene::Material;
using engine::scene::Visibility;
using qv_sim::arena::Site;

constexpr Vec3 foot_colour{0.82f, 0.9f, 1.12f}, curtain_colour{0.24f, 0.27f, 0.36f};
constexpr float comes_back = 30;  // ticks until full light, once the fighter may pass again

struct Marks {
    Handle<Material> foot, curtain;
    std::vector<Entity> entities;
    // What the entities were made for.
    std::array<bool, 4> sides{};
    Room room = 0;
    qv_cube::Cube cube;
};

// A piece of a wall: the line of its foot, the way into the room and the way up.
struct Piece {
    Vec3 from, to, into, up;

    Vec3 way() const { return (to - from) * (1 / std::max(length(to - from), 1e-6f)); }
    float ramp() const { return std::min(0.35f, length(to - from) / 2); }  // from each end to full light
};

std::vector<Piece> pieces_of(const Site& site, Room room, qv_sim::map::RoomSide side) {
    const auto whole = side_ends(site, room, side);
    auto gate = gate_ends(site, room, side);
    if (length(gate.to - whole.from) < length(gate.from - whole.from)) std::swap(gate.from, gate.to);
    const float middle = site.arena.shape.room_size / 2;
    const Vec3 centre = qv_sim::arena::floor_point(site, room, {middle, middle});
    std::vector<Piece> pieces;
    for (const auto& [from, to] : {std::pair{whole.from, gate.from}, std::pair{gate.to, whole.to}}) {
        const Vec3 up = qv_sim::geom::up_at(site.arena.shape, (from + to) * 0.5f);
        Vec3 into = engine::normalized(cross(up, to - from));
        if (dot(into, centre - from) < 0) into = into * -1.0f;
        const Vec3 off = into * (qv_sim::arena::wall_half_thickness + 0.01f);
        pieces.push_back({from + off, to + off, into, up});
    }
    return pieces;
}

// The light of a piece is 0 at both ends.
struct Station {
    Vec3 at;
    float along = 0, light = 0;
};
std::vector<Station> stations(const Piece& piece) {
    const float all = length(piece.to - piece.from), ramp = piece.ramp();
    std::vector<std::pair<float, float>> stops;
    for (const float share : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
        stops.emplace_back(share * ramp, share * share * (3 - 2 * share));
    for (std::size_t i = stops.size(); i-- > 0;) stops.emplace_back(all - stops[i].first, stops[i].second);
    std::vector<Station> out;
    for (const auto& [along, light] : stops) out.push_back({piece.from + piece.way() * along, along, light});
    return out;
}

// Rows of light over each station, joined to bands.
struct Row {
    Vec3 off;
    float light = 0, height = 0;
};
void add_band(Mesh& mesh, const Piece& piece, Vec3 normal, const std::vector<Row>& rows) {
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    const auto all = static_cast<std::uint32_t>(rows.size());
    const auto places = stations(piece);
    const float start = dot(piece.from, piece.way());  // so that the texture continues on the next piece
    for (const Station& place : places)
        for (const Row& row : rows) {
            const float light = place.light * row.light;
            brenic_api::add_vertex(mesh, place.at + row.off, normal, engine::Vec4{light, light, light, 1});
            mesh.uv0.push_back({(place.along + start) / 1.6f, -row.height / 1.2f});
        }
    for (std::uint32_t station = 0; station + 1 < places.size(); ++station)
        for (std::uint32_t row = 0; row + 1 < all; ++row) {
            const std::uint32_t a = first + station * all + row;
            brenic_api::add_triangle(mesh, a, a + all, a + all + 1);
            brenic_api::add_triangle(mesh, a, a + all + 1, a + 1);
        }
}

void add_foot(Mesh& mesh, const Piece& piece) {
    const Vec3 up = piece.up, into = piece.into;
    add_band(mesh, piece, into, {{up * -0.04f, 1}, {up * 0.05f, 0.85f}, {up * 0.16f, 0.35f}, {up * 0.34f, 0}});
    add_band(mesh, piece, up,
             {{up * 0.02f, 0.75f}, {up * 0.02f + into * 0.12f, 0.35f}, {up * 0.02f + into * 0.45f, 0}});
}

// Where earth is heaped against a wall, the light of its foot lies on the heap.
void add_banks(Mesh& mesh, const Site& site, Room room, const std::vector<Piece>& pieces) {
    constexpr float lift = 0.01f, reach = 0.6f;
    const auto light_at = [&](Vec3 at) {
        float light = 0;
        for (const Piece& piece : pieces) {
            const float along = dot(at - piece.from, piece.way()), into = dot(at - piece.from, piece.into);
            const float from_end = std::min(along, length(piece.to - piece.from) - along);
            if (into > -0.1f) light = std::max(light, smooth(0, piece.ramp(), from_end) * (1 - into / reach));
        }
        return 0.75f * light * smooth(0, 0.02f, height_at(site.arena.shape, at));
    };
    const Mesh banks = rooms::drifts(site.arena, room);
    const auto orientation = site.cube.orientations[site.arena.frames[room].block];
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    for (std::size_t i = 0; i < banks.positions.size(); ++i) {
        const Vec3 at = qv_sim::geom::turned(orientation, banks.positions[i]);
        const Vec3 normal = qv_sim::geom::turned(orientation, banks.normals[i]);
        const float light = light_at(at);
        brenic_api::add_vertex(mesh, at + normal * lift, normal, engine::Vec4{light, light, light, 1});
        mesh.uv0.emplace_back();
    }
    for (std::size_t i = 0; i + 2 < banks.indices.size(); i += 3) {
        const auto corners = std::span(banks.indices).subspan(i, 3);
        if (std::ranges::any_of(corners, [&](std::uint32_t corner) { return mesh.colours[first + corner].x > 0; }))
            for (const std::uint32_t corner : corners) mesh.indices.push_back(first + corner);
    }
}

void add_curtain(Mesh& mesh, const Piece& piece, float height) {
    std::vector<Row> rows;
    constexpr std::pair<float, float> steps[] = {{0, 0.3f}, {0.07f, 1}, {0.28f, 0.75f}, {0.6f, 0.35f}, {1, 0}};
    for (const auto& [share, light] : steps)
        rows.push_back({piece.up * (share * height) + piece.into * 0.025f, light, share * height});
    add_band(mesh, piece, piece.into, rows);
}

void rebuild_marks(const View& view, const Scene& scene, Marks& marks) {
    for (const Entity entity : marks.entities) view.despawn(entity);
    marks.entities.clear();
    const Site site{*scene.sim.arena, marks.cube};
    Mesh foot, curtain;
    std::vector<Piece> all;
    for (std::size_t side = 0; side < marks.sides.size(); ++side) {
        if (!marks.sides[side]) continue;
        for (const Piece& piece : pieces_of(site, marks.room, static_cast<qv_sim::map::RoomSide>(side))) {
            add_foot(foot, piece);
            add_curtain(curtain, piece, site.arena.config.wall_height + 0.15f);
            all.push_back(piece);
        }
    }
    if (all.empty()) return;
    add_banks(foot, site, marks.room, all);
    const auto add = [&](Mesh mesh, const Handle<Material>& material) {
        marks.entities.push_back(view.spawn_child(scene.root, Transform{}, Visibility::inherited, CensusKind::mark,
                                                  Drawn{.mesh = Handle(brenic_api::finished(std::move(mesh))),
                                                        .material = material,
                                                        .casts_shadow = false,
                                                        .receives_shadow = false}));
    };
    add(std::move(foot), marks.foot);
    add(std::move(curtain), marks.curtain);
}

}  // namespace

void show_phase_marks(const View& view, const Scene& scene) {
    auto found = view.write<Marks>(scene.root);
    if (!found)
        return view.put(scene.root, Marks{.foot = Handle(light_of(foot_colour)),
                                          .curtain = Handle(light_of(curtain_colour, make_texture(view, streaks)))});
    Marks& marks = found->unmarked();
    const Fighter& fighter = scene.sim.fighters[scene.viewed];
    const auto sides = qv_sim::game::phase_sides(scene.sim, scene.viewed);
    if (sides != marks.sides || fighter.room != marks.room || scene.frame.cube != marks.cube) {
        marks.sides = sides;
        marks.room = fighter.room;
        marks.cube = scene.frame.cube;
        rebuild_marks(view, scene, marks);
    }
    if (marks.entities.empty()) return;

    const float time = scene.frame.now(), seconds = time / 60;
    const float back = std::clamp((time - static_cast<float>(fighter.phase_ready_at)) / comes_back, 0.0f, 1.0f);
    const float strength = (scene.sim.lit.has(marks.room) ? 1 : 0.8f) *
                           (fighter.phase_ready_at == 0 ? 1 : 0.33f + 0.67f * back * back * (3 - 2 * back));
    const float pulse = 1 - 0.15f * (0.5f + 0.5f * std::sin(seconds * 0.35f * 2 * engine::pi));
    const float outside = std::clamp(scene.eye.outside, 0.0f, 1.0f);
    marks.foot.edit().base_colour = engine::with_w(foot_colour * (strength * (1 - 0.55f * outside)), 1);
    Material& curtain = marks.curtain.edit();
    curtain.base_colour = engine::with_w(curtain_colour * (strength * pulse * (1 - outside)), 1);
    curtain.uv_transform = {{{1, 0, 0, 0}, {0, 1, std::fmod(seconds * 0.22f / 1.2f, 1.0f), 0}}};
    const bool carried = scene.frame.turning && turns(scene.frame, fighter.motion.position);
    for (const Entity entity : marks.entities)
        if (auto place = view.write<Transform>(entity))
            place->set({.rotation = carried ? rotation(*scene.frame.turning) : engine::Quat{}});
}

}  // namespace qv_show::effects
