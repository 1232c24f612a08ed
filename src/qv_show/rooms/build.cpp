#include "qv_show/rooms/build.hpp"

#include <algorithm>
#include <future>
#include <utility>

#include "engine/asset/library.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/rooms/floor/floor.hpp"
#include "qv_show/rooms/floor/foot_shade.hpp"
#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_show/rooms/floor/plain_floor.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_show/rooms/lamps/baked.hpp"
#include "qv_show/rooms/lamps/lamps.hpp"
#include "qv_show/rooms/paints.hpp"
#include "qv_show/rooms/things/plain_things.hpp"
#include "qv_show/rooms/things/stand.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_show/rooms/zones/shores.hpp"
#include "qv_show/rooms/zones/zone_paints.hpp"
#include "qv_show/rooms/zones/zones.hpp"
#include "qv_sim/game/tracks.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

using engine::asset::Library;
using engine::ecs::View;
using engine::scene::Drawn;
using Clock = std::chrono::steady_clock;
namespace scene = engine::scene;

constexpr engine::render::VisibleRange hazy{.hazy = true};

struct Builder {
    const View& view;
    RoomViews& views;
    Library& library;
    const Sim& sim;
    Room room;
    Entity root;
    CensusKind building{};

    const Arena& arena() const { return *views.arena; }
    Biome biome() const { return arena().layouts[room].biome; }
    const auto& of_biome(const auto& each) const { return each[static_cast<std::size_t>(biome())]; }

    template <class Make>
    void draw(Make make, const Handle<Material>& material, bool casts_shadow = true,
              const engine::render::VisibleRange& range = {},
              const std::optional<engine::Affine>& gives_way = {}) const {
        const bool glows = material == views.glow || material.get()->emission != Vec3{};
        const bool bakes = views.quality.baked_light && !glows;
        const bool free = material != views.metal;
        Drawn drawn{.mesh = library.make<Mesh>([arena = views.arena, room = room, make, bakes, free] {
                        return bakes ? baked(*arena, room, make(*arena, room), free) : make(*arena, room);
                    }),
                    .material = material,
                    .range = range,
                    .gives_way = gives_way,
                    .casts_shadow = casts_shadow};
        views.pending_meshes[room].push_back(drawn.mesh);
        const InDark in_dark = material == of_biome(views.strips) ? InDark::alarm
                               : glows                            ? InDark::glow
                                                                  : InDark::surface;
        view.spawn_child(root, Transform{}, building, InRoom{room, in_dark}, std::move(drawn));
        ++views.build_stats.entities;
        const bool of_thing = material == views.bare || material == views.glow;
        if (!of_thing) ++views.build_stats.of_structure;
        (of_thing ? views.build_stats.for_things : views.build_stats.for_structure).insert(material.get());
    }

    void floor() const {
        const BiomeGround& ground = of_biome(views.grounds);
        if (!views.quality.detailed_floors) return draw(plain_floor, ground.solid, false);
        draw(floor_mesh, ground.solid, false);
        if (slabs_of(biome()) > 0) draw(dust_on_slabs, ground.fading, false);
        const auto& ridge = arena().frames[room].ridge;
        if (ridge[0] || ridge[1]) draw(fading_floor, ground.fading, false);
    }

    void walls() const {
        draw([](const Arena& a, Room r) { return room_walls(a, r).metal; }, views.metal);
        draw([](const Arena& a, Room r) { return room_walls(a, r).strip; }, of_biome(views.strips));
        draw([](const Arena& a, Room r) { return room_walls(a, r).rims; }, of_biome(views.rims));
    }

    void things() const {
        if (!views.quality.baked_light) draw(foot_shade, views.shade, false, hazy);
        if (!views.wardrobe) return plain();
        Wardrobe::Dressed dressed = views.wardrobe->dress(arena(), room, {views.quality.small_parts});
        BuildStats& built = views.build_stats;
        built.by_models += dressed.things;
        built.by_primitives += dressed.bare.size() + dressed.bare_ornaments.size();
        built.parts += dressed.parts.size();
        built.triangles += dressed.triangles;
        built.entities += dressed.parts.size();
        for (const PropPart& part : dressed.parts) built.for_things.insert(part.material.get());
        for (PropPart& part : dressed.parts) {
            const bool shines = part.material.get()->emission != Vec3{};
            view.spawn_child(root, part.place, building, InRoom{room, shines ? InDark::crystal : InDark::thing},
                             Drawn{.mesh = std::move(part.mesh),
                                   .material = std::move(part.material),
                                   .range = part.range,
                                   .gives_way = part.gives_way,
                                   .casts_shadow = part.casts_shadow});
        }
        for (const std::size_t piece : dressed.bare) plain(piece);
        if (!dressed.bare_ornaments.empty()) plain(std::move(dressed.bare_ornaments));
    }
    // A mesh for each, because each turns transparent on its own when it blocks the view.
    void plain(std::size_t piece) const {
        const Stand stand = stand_of(arena(), room, piece);
        const engine::Affine around = stand.place.affine() * box_of(stand);
        draw([piece](const Arena& a, Room r) { return plain_body(a, r, piece).solid; }, views.bare, true, hazy, around);
        if (plain_body_glows(arena(), room, piece))
            draw([piece](const Arena& a, Room r) { return plain_body(a, r, piece).glowing; }, views.glow, false, hazy,
                 around);
        if (const float half_size = plain_crown_size(arena(), room, piece); half_size > 0)
            draw([piece](const Arena& a, Room r) { return plain_crown(a, r, piece); }, views.bare, true,
                 range_of_crown(half_size), around);
    }
    void plain() const {
        const auto& layout = arena().layouts[room];
        views.build_stats.by_primitives += layout.pieces.size() + layout.decorations.size();
        for (std::size_t i = 0; i < layout.pieces.size(); ++i)
            if (!is_hidden(layout, i)) plain(i);
        plain(ornaments(arena(), room));
    }
    void plain(std::vector<qv_sim::arena::Decoration> ornaments) const {
        const float to = views.quality.small_parts;
        const engine::render::VisibleRange near{.out_start = to, .out_end = to + 4, .from_bounds = true, .hazy = true};
        draw([ornaments](const Arena& a, Room r) { return plain_ornaments(a, r, ornaments).solid; }, views.bare, false,
             near);
        draw([ornaments](const Arena& a, Room r) { return plain_ornaments(a, r, ornaments).glowing; }, views.glow,
             false, near);
    }

    // Water, lava, grass… Tracks light up one by one, so each is an entity of its own.
    void zones() const {
        const auto& layout = arena().layouts[room];
        std::array<bool, qv_sim::config::zone_kind_count> done{};
        for (std::size_t i = 0; i < layout.zones.size(); ++i) {
            const ZoneKind kind = layout.zones[i].kind;
            const bool alone = kind == ZoneKind::Track;
            if (!alone && std::exchange(done[static_cast<std::size_t>(kind)], true)) continue;
            // Shores are slow to cut. The first of these meshes to be made computes them all, on a worker thread.
            const auto meshes = std::async(std::launch::deferred, [arena = views.arena, room = room, kind, i, alone] {
                                    return zone_meshes(*arena, room, kind, alone ? std::optional(i) : std::nullopt);
                                }).share();
            Handle<engine::asset::Image> coast;
            if (views.quality.living && (kind == ZoneKind::Water || kind == ZoneKind::Lava))
                coast = library.make<engine::asset::Image>(
                    [arena = views.arena, room = room, kind] { return shore_map(*arena, room, kind); });
            ZoneMaterials paint = zone_materials(arena(), room, kind, views.quality.living, coast);
            if (kind == ZoneKind::Clearing && views.grounds[gravel].solid)
                paint = {.cap = views.grounds[gravel].solid, .rim = views.grounds[gravel].fading};
            const auto add = [&](Mesh ZoneMeshes::*part, const Handle<Material>& material, auto... more) {
                if (!material) return;
                const bool shines = (kind == ZoneKind::Lava || kind == ZoneKind::Tile) && part != &ZoneMeshes::dressing;
                const InDark in_dark = shines ? InDark::shines : material.get()->lit ? InDark::surface : InDark::unlit;
                // Mist is always baked: lighting a puff costs as much as lighting the ground behind it.
                const bool bakes = views.quality.baked_light || kind == ZoneKind::Spores;
                if (bakes) material.edit().lit = false;
                Drawn drawn{.mesh = library.make<Mesh>([arena = views.arena, room = room, meshes, part, bakes] {
                                const Mesh& mesh = meshes.get().*part;
                                return bakes ? baked(*arena, room, mesh, true) : mesh;
                            }),
                            .material = material,
                            .casts_shadow = false};
                views.pending_meshes[room].push_back(drawn.mesh);
                view.spawn_child(root, Transform{}, building, InRoom{room, in_dark}, more..., std::move(drawn));
            };
            if (alone) {
                const std::uint8_t quarter = qv_sim::game::quarter_of(sim, layout.zones[i]);
                add(&ZoneMeshes::cap, paint.cap, TrackView{quarter});
                add(&ZoneMeshes::dressing, paint.dressing, TrackView{quarter, true});
                continue;
            }
            for (const auto& [part, material] :
                 {std::pair(&ZoneMeshes::cap, &paint.cap), std::pair(&ZoneMeshes::rim, &paint.rim),
                  std::pair(&ZoneMeshes::dressing, &paint.dressing)}) {
                const bool moves = paint.living && *material && material->get()->stages != engine::render::Stages{};
                moves ? add(part, *material, Living{*material}) : add(part, *material);
            }
        }
    }

    void haze() const {
        Drawn drawn{.mesh = library.make<Mesh>([arena = views.arena, room = room] { return dark_haze(*arena, room); }),
                    .material = views.haze,
                    .range = {.out_start = 50, .out_end = 60, .from_bounds = true},
                    .casts_shadow = false};
        Drawn gleam = drawn;
        gleam.mesh = library.make<Mesh>([arena = views.arena, room = room] { return gate_gleam(*arena, room); });
        gleam.material = views.gleam;
        for (Drawn* each : {&drawn, &gleam})
            view.spawn_child(root, Transform{}, scene::Visibility::hidden, CensusKind::haze, Haze{room},
                             std::move(*each));
    }

    void lamps() const {
        const engine::render::Lamp own =
            views.quality.lamps ? great_lamp_of(arena(), room) : even_lamp_of(arena(), room);
        const Handle<Material>& light = of_biome(views.rims);
        const auto shine = [&](const engine::render::Lamp& one) {
            const Vec3 hint = std::abs(one.direction.y) > 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0};
            view.spawn_child(root, engine::looking_at(one.position, one.position + one.direction, hint), building,
                             InRoom{room}, RoomLamp{one.lumens, one.position == own.position}, scene::Lamp{one});
        };
        if (views.quality.old_light) {
            shine(as_point(own));
            view.spawn_child(root, Transform{own.position}, building, InRoom{room},
                             Drawn{.mesh = views.ball, .material = light, .casts_shadow = false});
            return;
        }
        const bool one_each = !views.quality.lamps || views.quality.baked_light;
        if (views.quality.wide_light)
            std::ranges::for_each(wide_lamps_of(arena(), room), shine);
        else if (one_each)
            shine(own);
        else
            for (const HungLamp& lamp : lamps_of(arena(), room)) shine(lamp.light);
        if (!one_each)
            for (const engine::render::Lamp& lamp : lava_light(arena(), room))
                view.spawn_child(root, Transform{lamp.position}, building, InRoom{room},
                                 RoomLamp{.lumens = lamp.lumens, .in_dark = true}, scene::Lamp{lamp});

        const Transform place = place_of_ring(arena(), room);
        const engine::render::VisibleRange near{.out_start = 48, .out_end = 54},
            small{.out_start = 36, .out_end = 40, .from_bounds = true};
        for (const auto& [mesh, material] : {std::pair(views.ring, views.fixture), std::pair(views.lens, light),
                                             std::pair(views.line, of_biome(views.lines))})
            view.spawn_child(root, place, building, InRoom{room, InDark::glow},
                             Drawn{.mesh = mesh, .material = material, .range = near, .casts_shadow = false});
        draw([](const Arena& a, Room r) { return lamps_at_gates(a, r).casing; }, views.fixture, false, small);
        draw([](const Arena& a, Room r) { return lamps_at_gates(a, r).lens; }, light, false, small);
    }
};

}  // namespace

void build_room(const View& view, const Scene& scene, RoomViews& views, Room room) {
    const Entity root = view.spawn_child(views.blocks[views.arena->frames[room].block], Transform{},
                                         scene::Visibility::hidden, CensusKind::room_root);
    views.built[room] = root;
    views.pending_meshes[room].clear();
    Builder builder{view, views, view.write<Library>()->unmarked(), scene.sim, room, root};
    const auto start = Clock::now();
    builder.building = CensusKind::floor;
    builder.floor();
    builder.building = CensusKind::wall;
    builder.walls();
    views.build_stats.structure += Clock::now() - start;
    ++views.build_stats.rooms;
    builder.building = CensusKind::room_thing;
    builder.zones();
    builder.things();
    builder.building = CensusKind::lamp;
    builder.lamps();
    builder.haze();
    views.dimming.level[room] = -1;  // hidden until its brightness is known
    views.shadows_outdated = true;
}

void build_things(const View& view, const Scene& scene, RoomViews& views, const std::shared_ptr<const Arena>& arena,
                  Room room, Entity root) {
    const auto whole = std::exchange(views.arena, arena);
    Builder builder{view, views, view.write<Library>()->unmarked(), scene.sim, room, root};
    builder.building = CensusKind::room_thing;
    builder.things();
    views.arena = whole;
    views.dimming.level[room] = -1;  // so that the new parts get their brightness, too
}

}  // namespace qv_show::rooms
