#include "qv_show/rooms/rooms.hpp"

#include <algorithm>
#include <array>
#include <chrono>
#include <fmt/ranges.h>
#include <optional>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "brenic/living.hpp"
#include "brenic_api/mesh.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_film/run.hpp"
#include "qv_film/solids.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/rooms/baked.hpp"
#include "qv_show/rooms/dimming.hpp"
#include "qv_show/rooms/floor.hpp"
#include "qv_show/rooms/ground.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_show/rooms/plain_floor.hpp"
#include "qv_show/rooms/plain_things.hpp"
#include "qv_show/rooms/props.hpp"
#include "qv_show/rooms/reach.hpp"
#include "qv_show/rooms/walls.hpp"
#include "qv_show/rooms/zones.hpp"
#include "qv_sim/game/tracks.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {

namespace {

using namespace rooms;
using engine::Quat;
using engine::Transform;
using engine::Vec4;
using engine::asset::Library;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
using engine::scene::Drawn;
using engine::scene::Material;
using qv_cube::Room;
using qv_sim::arena::Arena;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::rooms"}, decision{"decision"};
using Clock = std::chrono::steady_clock;
constexpr std::uint32_t ground_side = 512, sample_side = 32;
constexpr float ring_radius = 11.5f;

struct RoomLamp {
    float lumens = 0;  // while the room is lit
};
struct Haze {  // of a room, while it is dark
    Room room = 0;
};
struct BlockView {
    qv_cube::Block block = 0;
};
struct Living {
    Handle<Material> material;
};
struct TrackView {
    std::uint8_t quarter = 0;
    bool wires = false;  // else the plate beneath them
};
struct CutView {
    Move move;
    bool turns = false;  // with the layer
};

struct BiomeGround {
    Handle<GroundPictures> painted;
    Handle<Material> solid, fading;
    bool shown = false;
};

// What rooms were built of, for the log.
struct Built {
    std::size_t rooms = 0, entities = 0, of_structure = 0;
    std::size_t by_models = 0, parts = 0, triangles = 0, by_primitives = 0;  // things
    std::set<const void*> for_things, for_structure;                         // materials
    Clock::duration structure{};                                             // grounds and walls

    std::size_t things() const { return by_models + by_primitives; }
};

// What the view of a battle's rooms keeps.
struct RoomViews {
    std::shared_ptr<const Arena> arena;
    Quality quality;
    std::vector<Entity> blocks;
    std::vector<Entity> built;  // by room; none: not now
    std::array<BiomeGround, qv_sim::config::biome_count> grounds;
    std::array<Handle<Material>, qv_sim::config::biome_count> rims;
    Handle<Material> metal, strip, rings, bare, glow, haze, fixture;
    Handle<Mesh> ring, lens;  // of every room's lamp
    Handle<Mesh> ball;        // in place of them, for the light of old
    std::optional<Wardrobe> wardrobe;
    Dimming dimming;
    std::optional<Move> cut;
    std::vector<Room> shadowed;  // whose lamps cast shadows
    bool relit = true;           // rooms came since shadows were dealt out
    bool all_at_once = true;
    Built built_now;  // in this frame
};

Material glowing(Vec3 light) {
    Material out;
    out.base_colour = {0, 0, 0, 1};
    out.emission = light;
    out.roughness = 0.4f;
    return out;
}

void lay_grounds(RoomViews& views, Library& library) {
    for (const auto& layout : views.arena->layouts) {
        BiomeGround& ground = views.grounds[static_cast<std::size_t>(layout.biome)];
        if (ground.solid) continue;
        const BiomeLook& look = look_of(layout.biome);
        views.rims[static_cast<std::size_t>(layout.biome)] = Handle(glowing(linear(look.light) * 4));
        Material solid;
        solid.roughness = look.ground_roughness;
        solid.reflectance = 0.35f;
        if (views.quality.detailed_floors) {
            solid.base_colour = engine::with_w(paint_ground(layout.biome, sample_side).average, 1);
            ground.painted =
                library.make<GroundPictures>([biome = layout.biome] { return paint_ground(biome, ground_side); });
        }
        Material fading = solid;
        fading.alpha_mode = engine::render::AlphaMode::blend;
        ground.solid = Handle(std::move(solid));
        ground.fading = Handle(std::move(fading));
    }
}

// A ground that is painted takes the place of its average colour.
void hang_pictures(RoomViews& views) {
    for (BiomeGround& ground : views.grounds) {
        if (ground.shown || !ground.painted.get()) continue;
        ground.shown = true;
        GroundPictures pictures = std::move(ground.painted.edit());
        const Handle colours(std::move(pictures.colours)), normals(std::move(pictures.normals));
        for (const Handle<Material>& material : {ground.solid, ground.fading}) {
            Material& look = material.edit();
            look.base_colour = {1, 1, 1, 1};
            look.base_image = colours;
            look.normal_image = normals;
        }
    }
}

// What gets its light when its mesh is made, and what glows, is shown as it is.
void spare_light(const RoomViews& views) {
    std::vector<Handle<Material>> materials{views.metal, views.strip, views.bare, views.glow};
    materials.insert(materials.end(), views.rims.begin(), views.rims.end());
    for (const BiomeGround& ground : views.grounds) materials.insert(materials.end(), {ground.solid, ground.fading});
    for (const Handle<Material>& material : materials)
        if (material) material.edit().lit = false;
}

// A ring with a lamp in its middle, held by two bars.
Mesh ring_of_lamp() {
    using engine::asset::box, engine::asset::cylinder;
    Mesh out = engine::asset::torus(ring_radius, 0.14f, 96, 8);
    brenic_api::join(out, box({ring_radius, 0.05f, 0.05f}));
    brenic_api::join(out, box({0.05f, 0.05f, ring_radius}));
    brenic_api::join(out, cylinder(0.8f, 0.175f, 24));
    return brenic_api::finished(std::move(out));
}
// What shines of it.
Mesh lens_of_lamp() {
    Mesh out = engine::asset::torus(ring_radius, 0.049f, 96, 6);
    brenic_api::join(out, engine::asset::cylinder(0.65f, 0.085f, 24));
    return brenic_api::finished(std::move(out));
}

void begin(const View& view, const Scene& scene) {
    const auto& arena = scene.sim.arena;
    RoomViews views{.arena = scene.film ? qv_film::shown_arena(arena, *scene.film->film, *scene.sim.config) : arena,
                    .quality = scene.quality};
    Library& library = view.write<Library>()->unmarked();
    views.built.resize(views.arena->frames.size());
    views.dimming.level.assign(views.built.size(), 1);
    views.dimming.dark_since.resize(views.built.size());
    views.dimming.lamps.assign(views.built.size(), 1);
    for (std::size_t block = 0; block < views.arena->blocks.size(); ++block)
        views.blocks.push_back(
            view.spawn_child(scene.root, Transform{}, CensusKind::pivot, BlockView{qv_cube::Block(block)}));
    lay_grounds(views, library);
    Material metal;
    metal.metallic = 0.25f;
    views.metal = Handle(metal);
    views.strip = Handle(glowing({6.3f, 7.65f, 9}));
    views.rings = Handle(glowing({1, 3, 4}));
    Material bare;
    bare.roughness = 0.85f;
    views.bare = Handle(bare);
    Material glow;
    glow.lit = false;
    views.glow = Handle(glow);
    Material haze;
    haze.base_colour = {0.006f, 0, 0, 1};
    haze.lit = false;
    haze.alpha_mode = engine::render::AlphaMode::blend;
    haze.double_sided = true;
    haze.cull = engine::gpu::Cull::none;
    views.haze = Handle(haze);
    Material fixture;
    fixture.base_colour = {0.006f, 0.0065f, 0.0078f, 1};
    fixture.roughness = 0.45f;
    fixture.metallic = 0.6f;
    views.fixture = Handle(fixture);
    views.ring = Handle(ring_of_lamp());
    views.lens = Handle(lens_of_lamp());
    views.ball = Handle(engine::asset::sphere(0.6f, 3));
    if (scene.quality.baked_light) spare_light(views);
    if (scene.quality.prop_models) views.wardrobe.emplace(library, *views.arena, scene.quality.living);
    view.put(scene.root, std::move(views));
}

// ---- One room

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

    template <class Make>
    void draw(Make make, const Handle<Material>& material, bool casts_shadow = true,
              const engine::render::VisibleRange& range = {}) const {
        const bool glows = material == views.glow || material.get()->emission != Vec3{};
        const bool bakes = views.quality.baked_light && !glows;
        const bool free = material != views.metal;
        Drawn drawn{.mesh = library.make<Mesh>([arena = views.arena, room = room, make, bakes, free] {
                        return bakes ? baked(*arena, room, make(*arena, room), free) : make(*arena, room);
                    }),
                    .material = material,
                    .range = range,
                    .casts_shadow = casts_shadow};
        view.spawn_child(root, Transform{}, building, InRoom{room}, std::move(drawn));
        ++views.built_now.entities;
        const bool of_thing = material == views.bare || material == views.glow;
        if (!of_thing) ++views.built_now.of_structure;
        (of_thing ? views.built_now.for_things : views.built_now.for_structure).insert(material.get());
    }

    void floor() const {
        const BiomeGround& ground = views.grounds[static_cast<std::size_t>(biome())];
        if (!views.quality.detailed_floors) return draw(plain_floor, ground.solid, false);
        draw(floor_mesh, ground.solid, false);
        const auto& ridge = arena().frames[room].ridge;
        if (ridge[0] || ridge[1]) draw(fading_floor, ground.fading, false);
    }

    void walls() const {
        draw([](const Arena& a, Room r) { return room_walls(a, r).metal; }, views.metal);
        draw([](const Arena& a, Room r) { return room_walls(a, r).strip; }, views.strip, false);
        draw([](const Arena& a, Room r) { return room_walls(a, r).rims; },
             views.rims[static_cast<std::size_t>(biome())], false);
    }

    void things() const {
        if (!views.wardrobe) return plain();
        Wardrobe::Dressed dressed = views.wardrobe->dress(arena(), room, {views.quality.small_parts});
        Built& built = views.built_now;
        built.by_models += dressed.things;
        built.by_primitives += dressed.bare.size();
        built.parts += dressed.parts.size();
        built.triangles += dressed.triangles;
        built.entities += dressed.parts.size();
        for (const PropPart& part : dressed.parts) built.for_things.insert(part.material.get());
        for (PropPart& part : dressed.parts)
            view.spawn_child(
                root, part.place, building, InRoom{room},
                Drawn{.mesh = std::move(part.mesh), .material = std::move(part.material), .range = part.range});
        if (dressed.bare.empty()) return;
        draw([bare = dressed.bare](const Arena& a, Room r) { return plain_things(a, r, bare).solid; }, views.bare);
        draw([bare = dressed.bare](const Arena& a, Room r) { return plain_things(a, r, bare).glowing; }, views.glow,
             false);
    }
    void plain() const {
        const auto& layout = arena().layouts[room];
        views.built_now.by_primitives += layout.pieces.size() + layout.decorations.size();
        draw([](const Arena& a, Room r) { return plain_things(a, r).solid; }, views.bare);
        draw([](const Arena& a, Room r) { return plain_things(a, r).glowing; }, views.glow, false);
        const float to = views.quality.small_parts;
        const engine::render::VisibleRange near{.out_start = to, .out_end = to + 4, .from_bounds = true};
        draw([](const Arena& a, Room r) { return plain_ornaments(a, r).solid; }, views.bare, false, near);
        draw([](const Arena& a, Room r) { return plain_ornaments(a, r).glowing; }, views.glow, false, near);
    }

    // Water, lava, grass… Tracks light up one by one, so each has a material of its own.
    void zones() const {
        const auto& layout = arena().layouts[room];
        std::array<bool, qv_sim::config::zone_kind_count> done{};
        for (std::size_t i = 0; i < layout.zones.size(); ++i) {
            const ZoneKind kind = layout.zones[i].kind;
            const bool alone = kind == ZoneKind::Track;
            if (!alone && std::exchange(done[static_cast<std::size_t>(kind)], true)) continue;
            const ZoneMeshes meshes = zone_meshes(arena(), room, kind, alone ? std::optional(i) : std::nullopt);
            const ZonePaint paint = paint_of(kind);
            const auto add = [&](const Mesh& mesh, const Handle<Material>& material, auto... more) {
                if (mesh.positions.empty() || !material) return;
                Handle<Mesh> shown;
                if (views.quality.baked_light) {
                    material.edit().lit = false;
                    shown = library.make<Mesh>(
                        [arena = views.arena, room = room, mesh] { return baked(*arena, room, mesh, true); });
                } else {
                    shown = Handle(mesh);
                }
                view.spawn_child(root, Transform{}, building, InRoom{room}, more...,
                                 Drawn{.mesh = std::move(shown), .material = material, .casts_shadow = false});
            };
            if (alone) {
                const std::uint8_t quarter = qv_sim::game::quarter_of(sim, layout.zones[i]);
                add(meshes.cap, paint.cap, TrackView{quarter});
                add(meshes.dressing, paint.dressing, TrackView{quarter, true});
                continue;
            }
            if (paint.living)
                add(meshes.cap, paint.cap, Living{paint.cap});
            else
                add(meshes.cap, paint.cap);
            add(meshes.rim, paint.rim);
            if (paint.living && kind == ZoneKind::Grass)
                add(meshes.dressing, paint.dressing, Living{paint.dressing});
            else
                add(meshes.dressing, paint.dressing);
        }
    }

    struct ZonePaint {
        Handle<Material> cap, rim, dressing;
        bool living = false;  // moves with the seconds of the match
    };
    ZonePaint paint_of(ZoneKind kind) const {
        const auto paint = [](Vec3 colour, float roughness, float glow = 0, float opacity = 1) {
            return brenic::make_material(
                {.colour = {engine::with_w(colour, 1)}, .roughness = roughness, .glow = glow, .opacity = opacity});
        };
        const auto& frame = arena().frames[room];
        const auto way = [&](Vec3 in_room) {
            return engine::normalized(to_block(frame, in_room) - to_block(frame, Vec3{}));
        };
        const brenic::RoomFloor floor{way({0, 0, 1}), way({1, 0, 0}), way({0, 1, 0})};
        const bool living = views.quality.living;
        switch (kind) {
            case ZoneKind::Water:
            case ZoneKind::Lava: {
                const bool lava = kind == ZoneKind::Lava;
                Material pool =
                    lava ? paint({1, 0.55f, 0.05f}, 0.6f, 2.4f) : paint({0.22f, 0.92f, 0.95f}, 0.05f, 0.45f);
                const Handle<Material> rim(lava ? paint({0.12f, 0.07f, 0.06f}, 0.9f)
                                                : paint({0.5f, 0.56f, 0.5f}, 0.7f));
                if (living) {
                    const Vec3 origin = to_room(frame, Vec3{});
                    pool = brenic::as_pool(std::move(pool), {.lava = lava,
                                                             .floor = floor,
                                                             .side = arena().shape.room_size,
                                                             .origin = {origin.x, origin.y},
                                                             .shore = Handle(shore_of(arena(), room, kind))});
                }
                // The shader of a living pool has its own.
                const Handle<Material> flakes = living ? Handle<Material>()
                                                : lava ? Handle(paint({0.62f, 0.2f, 0.07f}, 0.9f, 0.3f))
                                                       : Handle(paint({0.36f, 0.95f, 0.98f}, 0.2f, 0.45f));
                return {Handle(std::move(pool)), rim, flakes, living};
            }
            case ZoneKind::Grass: {
                Material blades = paint({0.36f, 0.62f, 0.2f}, 0.9f);
                blades.double_sided = true;
                blades.cull = engine::gpu::Cull::none;
                const Vec3 foot = to_block(frame, Vec3{});
                if (living)
                    blades = brenic::as_grass(std::move(blades), {.floor = floor, .height = dot(foot, floor.up)});
                return {Handle(paint({0.16f, 0.3f, 0.09f}, 1)), {}, Handle(std::move(blades)), living};
            }
            case ZoneKind::Spores: {
                Material cloud = paint({0.95f, 0.85f, 0.2f}, 1, 0.35f, 0.3f);
                cloud.double_sided = true;
                cloud.cull = engine::gpu::Cull::none;
                return {Handle(paint({0.34f, 0.29f, 0.13f}, 1)), {}, Handle(std::move(cloud))};
            }
            case ZoneKind::Track: {
                Material wires = glowing({1, 1, 1});
                return {Handle(paint({0.08f, 0.12f, 0.13f}, 0.4f)), {}, Handle(std::move(wires))};
            }
            case ZoneKind::DarkWell: {
                const Handle<Material> black(paint({0.004f, 0.003f, 0.006f}, 1));
                return {black, Handle(paint({0.12f, 0.09f, 0.13f}, 0.6f))};
            }
            case ZoneKind::Tile: return {Handle(paint({0.4f, 0.24f, 0.95f}, 0.2f, 0.8f))};
            case ZoneKind::Clearing: break;
        }
        return {Handle(paint({0.5f, 0.43f, 0.34f}, 0.95f)), Handle(paint({0.38f, 0.36f, 0.24f}, 1)),
                Handle(Material{})};
    }

    void haze() const {
        Drawn drawn{.mesh = library.make<Mesh>([arena = views.arena, room = room] { return dark_haze(*arena, room); }),
                    .material = views.haze,
                    .range = {.out_start = 50, .out_end = 60, .from_bounds = true},
                    .casts_shadow = false};
        view.spawn_child(root, Transform{}, scene::Visibility::hidden, CensusKind::haze, Haze{room}, std::move(drawn));
    }

    // A ring hangs over the room; from the lamp in its middle comes the light.
    void lamp() const {
        const engine::render::Lamp light = lamp_of(arena(), room);
        const Vec3 at = light.position, down = light.direction;
        const Transform place =
            engine::looking_at(at, at + down, std::abs(down.y) > 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0});
        const auto shine = [&](const engine::render::Lamp& one) {
            const Transform there{one.position, place.rotation};
            view.spawn_child(root, there, building, InRoom{room}, RoomLamp{one.lumens}, scene::Lamp{one});
        };
        if (views.quality.old_light) {
            shine(as_point(light));
            view.spawn_child(root, Transform{at}, building, InRoom{room},
                             Drawn{.mesh = views.ball,
                                   .material = views.rims[static_cast<std::size_t>(biome())],
                                   .casts_shadow = false});
            return;
        }
        if (views.quality.wide_light)
            std::ranges::for_each(wide_lamps_of(arena(), room), shine);
        else
            shine(light);
        const Transform ring{at, place.rotation * engine::about_axis({1, 0, 0}, engine::pi / 2)};
        const engine::render::VisibleRange near{.out_start = 48, .out_end = 54};
        view.spawn_child(root, ring, building, InRoom{room},
                         Drawn{.mesh = views.ring, .material = views.fixture, .range = near, .casts_shadow = false});
        view.spawn_child(root, Transform{at + down * 0.105f, ring.rotation}, building, InRoom{room},
                         Drawn{.mesh = views.lens,
                               .material = views.rims[static_cast<std::size_t>(biome())],
                               .range = near,
                               .casts_shadow = false});
    }
};

void build_room(const View& view, const Scene& scene, RoomViews& views, Room room) {
    const Entity root = view.spawn_child(views.blocks[views.arena->frames[room].block], Transform{},
                                         scene::Visibility::hidden, CensusKind::room_root);
    views.built[room] = root;
    Builder builder{view, views, view.write<Library>()->unmarked(), scene.sim, room, root};
    const auto start = Clock::now();
    builder.building = CensusKind::floor;
    builder.floor();
    builder.building = CensusKind::wall;
    builder.walls();
    views.built_now.structure += Clock::now() - start;
    ++views.built_now.rooms;
    builder.building = CensusKind::room_thing;
    builder.zones();
    builder.things();
    builder.building = CensusKind::lamp;
    builder.lamp();
    if (scene.quality.shadows != Quality::Shadows::off) builder.haze();
    views.dimming.level[room] = -1;  // it shows once it has been told how bright it is
    views.relit = true;
}

double milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

// What the first frame of a battle built.
void report_rooms(const RoomViews& views, Clock::duration took) {
    const Built& built = views.built_now;
    std::set<qv_cube::Block> blocks;
    for (std::size_t room = 0; room < views.built.size(); ++room)
        if (views.built[room] != Entity{}) blocks.insert(views.arena->frames[room].block);
    log.info("arena: {} of {} rooms dressed in {:.1f} ms, the structure of {} blocks in {:.1f} ms", built.rooms,
             views.built.size(), milliseconds(took - built.structure), blocks.size(), milliseconds(built.structure));
    log.info("arena: {} things of rooms, {} shared materials; {} entities and {} materials of grounds and structure",
             built.things(), built.for_things.size(), built.of_structure, built.for_structure.size());
    const Quality& quality = views.quality;
    decision.info("arena grounds={} kits={} small_parts_to={}m", quality.detailed_floors ? "detailed" : "plain",
                  quality.prop_models ? "models" : "primitives", quality.small_parts);
    log.info(
        "kits: models {}; {} things by models ({} part entities, {} triangles), {} by primitives; small parts and "
        "decorations to {} m",
        quality.prop_models ? "on" : "off", built.by_models, built.parts, built.triangles, built.by_primitives,
        quality.small_parts);
}

// A few rooms a frame come and go, so that walking through the Cube never costs a frame. Films cut from room to room,
// and wait for all.
void follow_eye(const View& view, const Scene& scene, RoomViews& views) {
    if (views.wardrobe && !views.wardrobe->ready()) return;
    const auto start = Clock::now();
    views.built_now = {};
    const Wanted wanted = wanted_rooms(scene);
    int budget = views.all_at_once || scene.film ? 1000 : scene.eye.outside > 0 ? 6 : 2;
    for (const Room room : wanted.order) {
        if (budget == 0) break;
        if (views.built[room] != Entity{}) continue;
        build_room(view, scene, views, room);
        --budget;
    }
    int to_drop = 12;
    for (std::size_t room = 0; room < views.built.size() && to_drop > 0; ++room) {
        if (views.built[room] == Entity{} || wanted.set.has(Room(room))) continue;
        view.despawn(views.built[room]);
        views.built[room] = {};
        --to_drop;
    }
    if (std::exchange(views.all_at_once, false))
        report_rooms(views, Clock::now() - start);
    else if (views.built_now.rooms > 0)
        log.debug("arena: rooms {} dressed in {:.2f} ms, {} entities", views.built_now.rooms,
                  milliseconds(Clock::now() - start), views.built_now.entities);
}

// ---- Turning

Quat orientation(qv_cube::Orientation number) {
    using qv_sim::geom::turned;
    return engine::rotation_of({turned(number, {1, 0, 0}), turned(number, {0, 1, 0}), turned(number, {0, 0, 1}), {}});
}

void turn_blocks(const View& view, const TapeFrame& frame) {
    const Quat turning = frame.turning ? rotation(*frame.turning) : Quat{};
    view.each<BlockView, Write<Transform>>([&](const BlockView& block, Write<Transform> place) {
        Quat rotation = orientation(frame.cube.orientations[block.block]);
        if (frame.turning && cell_of(frame.cube, block.block)[frame.turning->move.axis] == frame.turning->move.layer)
            rotation = turning * rotation;
        place.set({.rotation = rotation});
    });
    view.each<CutView, Write<Transform>>([&](const CutView& cut, Write<Transform> place) {
        if (cut.turns) place.set({.rotation = turning});
    });
}

// While a layer turns, one sees into the Cube.
void open_cuts(const View& view, const Scene& scene, RoomViews& views) {
    const std::optional<Move> move = scene.frame.turning ? std::optional(scene.frame.turning->move) : std::nullopt;
    if (move == views.cut) return;
    views.cut = move;
    view.each<engine::ecs::With<CutView>>([&](Entity entity) { view.despawn(entity); });
    if (!move) return;
    const auto start = Clock::now();
    const auto& shape = views.arena->shape;
    for (const int border : {move->layer + 0, move->layer + 1}) {
        if (border == 0 || border == shape.size) continue;
        const float offset = cut(shape, border);
        for (const float way : {-1.0f, 1.0f}) {
            const bool turns = (way > 0) == (border == move->layer + 1);  // which side the face closes
            CutMeshes meshes = cut_face(shape, move->axis, offset, way);
            view.spawn_child(scene.root, Transform{}, CensusKind::turn_face, CutView{*move, turns},
                             Drawn{.mesh = Handle(std::move(meshes.metal)), .material = views.metal});
            view.spawn_child(scene.root, Transform{}, CensusKind::turn_face, CutView{*move, turns},
                             Drawn{.mesh = Handle(std::move(meshes.rings)), .material = views.rings});
        }
    }
    const auto in_layer = [&](std::size_t block) {
        return cell_of(scene.frame.cube, qv_cube::Block(block))[move->axis] == move->layer;
    };
    log.debug("arena: faces of a turn for {} blocks in {:.2f} ms",
              std::ranges::count_if(std::views::iota(std::size_t{0}, views.blocks.size()), in_layer),
              milliseconds(Clock::now() - start));
}

// ---- What moves by itself

// Water, lava and grass go by the seconds of the match, so that one moment always looks the same.
void live(const View& view, const Scene& scene, RoomViews& views) {
    if (!views.quality.living) return;
    const float seconds = (static_cast<float>(scene.frame.tick) - scene.frame.gap) / 60;
    if (views.wardrobe) views.wardrobe->set_seconds(seconds);
    view.each<InRoom, Living>([&](const InRoom& in, const Living& living) {
        Material& material = living.material.edit();
        brenic::set_seconds(material, seconds);
        brenic::set_room_light(material, std::max(views.dimming.level[in.room], 0.0f));
    });
}

// The current announces itself before it runs.
void light_tracks(const View& view, const Scene& scene) {
    view.each<InRoom, TrackView, Write<Drawn>>([&](const InRoom&, const TrackView& track, Write<Drawn> drawn) {
        const auto current = qv_sim::game::current_at(scene.sim, scene.sim.tick, track.quarter);
        const std::size_t state = !current                                ? 0
                                  : current->state == TrackState::warning ? 1
                                  : current->state == TrackState::live    ? 2
                                                                          : 0;
        constexpr Vec4 plates[] = {{1, 1, 1, 1}, {20, 11, 1.5f, 1}, {5, 55, 45, 1}};
        constexpr Vec4 wires[] = {{0.04f, 0.5f, 0.4f, 1}, {7, 3, 0.2f, 1}, {1.5f, 12, 10, 1}};
        const Vec4 colour = (track.wires ? wires : plates)[state];
        if (drawn->colour != colour) drawn.edit().colour = colour;
    });
}

// ---- Light

// The lit rooms nearest to the eye. Those that were chosen before stay a little longer.
std::vector<Room> shadow_rooms(const Scene& scene, const RoomViews& views, std::size_t most) {
    constexpr float farthest = 60, staying = 8;
    std::vector<std::pair<float, Room>> found;
    const float middle = views.arena->shape.room_size / 2;
    for (std::size_t number = 0; number < views.built.size(); ++number) {
        const Room room(number);
        if (views.built[number] == Entity{} || !scene.sim.lit.has(room)) continue;
        const Vec3 centre = qv_sim::arena::floor_point({*views.arena, scene.frame.cube}, room, {middle, middle});
        const float away = length(in_picture(scene.frame, centre) - scene.eye.place.translation);
        const bool chosen = std::ranges::find(views.shadowed, room) != views.shadowed.end();
        if (away < farthest) found.emplace_back(away - (chosen ? staying : 0), room);
    }
    std::ranges::sort(found);
    std::vector<Room> rooms;
    for (const auto& [away, room] : found)
        if (rooms.size() < most) rooms.push_back(room);
    std::ranges::sort(rooms);
    return rooms;
}

// The lamps around the eye cast shadows.
void cast_shadows(const View& view, const Scene& scene, RoomViews& views) {
    if (scene.quality.shadows == Quality::Shadows::off) return;
    const bool fine = scene.quality.shadows == Quality::Shadows::high;
    std::vector<Room> rooms = shadow_rooms(scene, views, fine ? 2 : 1);
    const bool same = rooms == views.shadowed;
    if (same && !std::exchange(views.relit, false)) return;
    if (!same) log.info("lighting: shadows in rooms {}", rooms);
    views.shadowed = std::move(rooms);
    view.each<InRoom, Write<scene::Lamp>>([&](const InRoom& in, Write<scene::Lamp> lamp) {
        const bool casts = std::ranges::find(views.shadowed, in.room) != views.shadowed.end();
        const std::uint32_t wanted = !casts ? 0 : fine ? 2048 : 1024;
        if (lamp->light.shadow_size != wanted) lamp.edit().light.shadow_size = wanted;
    });
}

void dim(const View& view, const Scene& scene, RoomViews& views) {
    constexpr Vec3 left{0.14f, 0.16f, 0.23f};  // of a dark room's look: starlight, one still finds the way
    constexpr float from_lamps = 0.7f;         // of the light that meshes keep
    Dimming& dimming = views.dimming;
    std::vector<bool> changed(views.built.size());
    bool any = false;
    for (std::size_t room = 0; room < views.built.size(); ++room) {
        if (views.built[room] == Entity{}) continue;
        const float level = level_of(scene, dimming, Room(room)), lamps = lamps_of(scene, *views.arena, Room(room));
        if (level == dimming.level[room] && lamps == dimming.lamps[room]) continue;
        if (auto visibility = view.write<scene::Visibility>(views.built[room]))
            visibility->set(scene::Visibility::inherited);
        dimming.level[room] = level;
        dimming.lamps[room] = lamps;
        any = changed[room] = true;
    }
    if (!any) return;
    view.each<InRoom, Write<Drawn>>([&](const InRoom& in, Write<Drawn> drawn) {
        if (!changed[in.room]) return;
        const float kept = views.quality.baked_light ? 1 - from_lamps * (1 - dimming.lamps[in.room]) : 1;
        const Vec3 bright = left + (Vec3{1, 1, 1} - left) * dimming.level[in.room];
        drawn.edit().colour = engine::with_w(bright * kept, 1);
    });
    view.each<Haze, Write<Drawn>, Write<scene::Visibility>>(
        [&](const Haze& haze, Write<Drawn> drawn, Write<scene::Visibility> visibility) {
            if (!changed[haze.room]) return;
            const float level = dimming.level[haze.room];
            drawn.edit().colour = {1, 1, 1, 1 - level};
            visibility.set(level < 1 ? scene::Visibility::inherited : scene::Visibility::hidden);
        });
    view.each<InRoom, RoomLamp, Write<scene::Lamp>>(
        [&](const InRoom& in, const RoomLamp& own, Write<scene::Lamp> lamp) {
            if (changed[in.room])
                lamp.edit().light.lumens = own.lumens * dimming.level[in.room] * dimming.lamps[in.room];
        });
}

}  // namespace

void show_rooms(const View& view, const Scene& scene) {
    auto kept = view.write<RoomViews>(scene.root);
    if (!kept) return begin(view, scene);
    RoomViews& views = kept->unmarked();
    hang_pictures(views);
    // Before new rooms come, whose parts can't be found yet.
    dim(view, scene, views);
    cast_shadows(view, scene, views);
    follow_eye(view, scene, views);
    open_cuts(view, scene, views);
    turn_blocks(view, scene.frame);
    live(view, scene, views);
    light_tracks(view, scene);
}

}  // namespace qv_show
