#include "qv_show/rooms/rooms.hpp"

#include <algorithm>
#include <utility>

#include "brenic/living.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_film/run.hpp"
#include "qv_film/solids.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/rooms/afar/distance.hpp"
#include "qv_show/rooms/build.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_show/rooms/lamps/lamps.hpp"
#include "qv_show/rooms/light.hpp"
#include "qv_show/rooms/mirages.hpp"
#include "qv_show/rooms/paints.hpp"
#include "qv_show/rooms/reach.hpp"
#include "qv_show/rooms/turning.hpp"
#include "qv_sim/game/tracks.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {

namespace {

using namespace rooms;
using engine::Transform;
using engine::Vec4;
using engine::asset::Library;
using engine::ecs::View;
using engine::ecs::Write;
using engine::scene::Drawn;

constexpr qv_base::Log log{"qv_show::rooms"}, decision{"decision"};
using Clock = std::chrono::steady_clock;

void begin(const View& view, const Scene& scene) {
    const auto& arena = scene.sim.arena;
    RoomViews views{.arena = scene.film ? qv_film::shown_arena(arena, *scene.film->film, *scene.sim.config) : arena,
                    .quality = scene.quality};
    Library& library = view.write<Library>()->unmarked();
    views.built.resize(views.arena->frames.size());
    views.afar.resize(views.built.size());
    views.pending_meshes.resize(views.built.size());
    views.dimming.level.assign(views.built.size(), 1);
    views.dimming.dark_since.resize(views.built.size());
    views.dimming.lamps.assign(views.built.size(), 1);
    for (std::size_t block = 0; block < views.arena->blocks.size(); ++block)
        views.blocks.push_back(
            view.spawn_child(scene.root, Transform{}, CensusKind::pivot, BlockView{qv_cube::Block(block)}));
    if (!view.get<PaintedGrounds>()) view.world().insert(PaintedGrounds{});
    make_room_materials(views, view.write<PaintedGrounds>()->unmarked(), library);
    using engine::render::Smoothing;
    const Smoothing smoothing = scene.quality.smoothing;
    LampMeshes lamps = ring_of_lamps();
    views.ring = Handle(std::move(lamps.casing));
    views.line = Handle(ring_line(smoothing == Smoothing::none || smoothing == Smoothing::fxaa));
    views.lens = Handle(std::move(lamps.lens));
    views.ball = Handle(engine::asset::sphere(0.6f, 3));
    if (scene.quality.prop_models) views.wardrobe.emplace(library, *views.arena, scene.quality.living);
    view.put(scene.root, std::move(views));
}

// Logs what the first frame of a battle built.
void report_rooms(const RoomViews& views, Clock::duration took) {
    const BuildStats& built = views.build_stats;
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

// Builds and removes only a few rooms per frame, so that walking through the Cube never drops a frame. Films cut from
// room to room, so they wait for all of them.
void stream_rooms(const View& view, const Scene& scene, RoomViews& views) {
    if (views.wardrobe && !views.wardrobe->ready()) return;
    const auto start = Clock::now();
    views.build_stats = {};
    const Wanted& wanted = views.wanted;
    int budget = views.all_at_once || scene.film ? 1000 : scene.eye.outside > 0 ? 6 : 2;
    for (std::size_t i = 0; i < wanted.order.size() && budget > 0; ++i) {
        const Room room = wanted.order[i];
        const bool afar = is_afar(scene, views, room);
        if (afar && views.afar[room].root == Entity{}) sketch_room(view, views, room);
        if (views.built[room] != Entity{} || (afar && i >= wanted.around)) continue;
        build_room(view, scene, views, room);
        --budget;
    }
    // Spectators jump from fighter to fighter and must not land in the void, so small Cubes keep all sketches.
    const bool keeps_sketches = views.arena->shape.size <= 4 && !scene.film;
    int to_drop = 12;
    for (std::size_t room = 0; room < views.built.size() && to_drop > 0; ++room) {
        if (wanted.set.has(Room(room))) continue;
        Entity& whole = views.built[room];
        Sketch& sketch = views.afar[room];
        const bool drops_sketch = sketch.root != Entity{} && !keeps_sketches;
        if (whole == Entity{} && !drops_sketch) continue;
        if (whole != Entity{}) view.despawn(std::exchange(whole, {}));
        if (drops_sketch) view.despawn(std::exchange(sketch, {}).root);
        --to_drop;
    }
    if (keeps_sketches && views.build_stats.rooms == 0 && scene.eye.outside <= 0) {
        for (std::size_t room = 0; room < views.afar.size(); ++room) {
            if (views.built[room] != Entity{} || views.afar[room].root != Entity{}) continue;
            sketch_room(view, views, Room(room));
            break;
        }
    }
    if (std::exchange(views.all_at_once, false))
        report_rooms(views, Clock::now() - start);
    else if (views.build_stats.rooms > 0)
        log.debug("arena: rooms {} dressed in {:.2f} ms, {} entities", views.build_stats.rooms,
                  milliseconds(Clock::now() - start), views.build_stats.entities);
}

// ---- What moves by itself

// The feet of all figures, nearest to the eye first.
std::vector<Vec3> bodies(const View& view, const Scene& scene) {
    std::vector<Vec3> feet;
    view.each<fighters::Figure, Transform>(
        [&](const fighters::Figure&, const Transform& place) { feet.push_back(place.translation); });
    std::ranges::sort(feet, {}, [&](Vec3 at) { return distance(at, scene.eye.place.translation); });
    return feet;
}

// Water, lava, grass and mist are animated by match time, so that a given moment always looks the same.
void live(const View& view, const Scene& scene, RoomViews& views) {
    const float seconds = scene.frame.seconds();
    if (views.wardrobe) views.wardrobe->set_seconds(seconds);
    const std::vector<Vec3> feet = bodies(view, scene);
    view.each<InRoom, Living>([&](const InRoom& in, const Living& living) {
        Material& material = living.material.edit();
        brenic::set_seconds(material, seconds);
        brenic::set_bodies(material, feet);
        brenic::set_room_light(material, std::max(views.dimming.level[in.room], 0.0f));
    });
}

// Tracks show a warning before the current runs.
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

}  // namespace

void show_rooms(const View& view, const Scene& scene) {
    auto kept = view.write<RoomViews>(scene.root);
    if (!kept) return begin(view, scene);
    RoomViews& views = kept->unmarked();
    apply_ground_textures(views, view.write<PaintedGrounds>()->unmarked());
    // Before new rooms are built: their parts can't be found until the next frame.
    update_room_light(view, scene, views);
    cast_shadows(view, scene, views);
    views.wanted = wanted_rooms(scene);
    choose_room_detail(view, scene, views);
    stream_rooms(view, scene, views);
    show_mirages(view, scene, views);
    show_cut_faces(view, scene, views);
    turn_blocks(view, scene.frame);
    live(view, scene, views);
    light_tracks(view, scene);
}

}  // namespace qv_show
