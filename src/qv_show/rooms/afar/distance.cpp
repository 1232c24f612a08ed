#include "qv_show/rooms/afar/distance.hpp"

#include <algorithm>
#include <cmath>

#include "engine/asset/library.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/rooms/afar/afar.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

using engine::scene::Drawn;
using engine::scene::Visibility;

// Whether all its meshes are ready.
bool is_whole(RoomViews& views, Room room) {
    if (views.built[room] == Entity{}) return false;
    std::erase_if(views.pending_meshes[room], [](const Handle<Mesh>& mesh) { return mesh.get() != nullptr; });
    return views.pending_meshes[room].empty();
}

}  // namespace

bool is_afar(const Scene& scene, const RoomViews& views, Room room) {
    // A room is far away if the picture shows more than this many metres from top to bottom there. Software
    // renderers switch earlier.
    constexpr float spared = 50, usual = 250;
    if (scene.eye.outside <= 0) return false;
    const float middle = views.arena->shape.room_size / 2;
    const Vec3 floor = qv_sim::arena::floor_point({*views.arena, scene.frame.cube}, room, {middle, middle});
    const float away = distance(in_picture(scene.frame, floor), scene.eye.place.translation);
    return 2 * away * std::tan(scene.eye.angle / 2) > (scene.quality.baked_light ? spared : usual);
}

void sketch_room(const engine::ecs::View& view, RoomViews& views, Room room) {
    Averages grounds{};
    std::ranges::transform(views.grounds, grounds.begin(), &BiomeGround::average);
    const bool painted = views.quality.detailed_floors;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    const Entity root = view.spawn_child(views.blocks[views.arena->frames[room].block], engine::Transform{},
                                         Visibility::hidden, CensusKind::room_root);
    const auto draw = [&](const Handle<Mesh>& mesh, const Handle<Material>& material, CensusKind kind, InDark in_dark) {
        view.spawn_child(root, engine::Transform{}, kind, InRoom{room, in_dark},
                         Drawn{.mesh = mesh, .material = material, .casts_shadow = false});
    };
    const auto body = library.make<Mesh>([arena = views.arena, room, painted, grounds] {
        return room_from_afar(*arena, room, painted ? &grounds : nullptr);
    });
    draw(body, views.painted, CensusKind::floor, InDark::surface);
    draw(library.make<Mesh>([arena = views.arena, room] { return strips_from_afar(*arena, room); }),
         views.strips[static_cast<std::size_t>(views.arena->layouts[room].biome)], CensusKind::wall, InDark::alarm);
    views.afar[room] = {root, body};
    views.dimming.level[room] = -1;  // hidden until its brightness is known
}

void choose_room_detail(const engine::ecs::View& view, const Scene& scene, RoomViews& views) {
    const auto show = [&](Entity root, bool shown) {
        if (auto visibility = view.write<Visibility>(root))
            visibility->set(shown ? Visibility::inherited : Visibility::hidden);
    };
    for (std::size_t number = 0; number < views.built.size(); ++number) {
        const Room room(number);
        if (!views.shows(room) || views.dimming.level[room] < 0) continue;
        const Sketch& sketch = views.afar[room];
        const bool sketched = sketch.body.get() != nullptr;
        const bool afar = sketched && (!is_whole(views, room) || is_afar(scene, views, room));
        if (views.built[room] != Entity{}) show(views.built[room], !afar);
        if (sketch.root != Entity{}) show(sketch.root, afar && views.wanted.set.has(room));
    }
}

}  // namespace qv_show::rooms
