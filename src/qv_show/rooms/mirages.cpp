#include "qv_show/rooms/mirages.hpp"

#include <algorithm>

#include "engine/render/culling.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/rooms/build.hpp"
#include "qv_sim/game/daze.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

using engine::ecs::View;
using qv_sim::arena::Piece;

struct Mirages {
    Entity root, room;  // `root` is below `room`
    Tick began = 0;
};

bool can_hide_fighter(const Piece& piece) {
    constexpr float man = 1.7f, widest = 2;
    const auto& solid = piece.solid;
    return top(solid) > man && solid.center.z - solid.half.z < 0.1f && std::max(solid.half.x, solid.half.y) < widest;
}

// Mirages stop neither the fighter nor the camera: each fades out as he walks into it or when it comes between the two.
void fade(const View& view, const Scene& scene, Entity root) {
    constexpr float chest = 1.2f, begins = 1, gone = 0.3f;  // metres above his feet; metres to the mirage
    const Body& body = scene.frame.fighters[scene.viewed];
    const Vec3 eye = scene.eye.place.translation, way = body.feet + body.up * chest - eye;
    for (const Entity part : view.world().children(root)) {
        auto drawn = view.write<engine::scene::Drawn>(part);
        const auto* place = view.get<engine::scene::Place>(part);
        if (!drawn || place == nullptr || !(*drawn)->gives_way) continue;
        const auto box = engine::render::box_of({{-1, -1, -1}, {1, 1, 1}}, place->world * *(*drawn)->gives_way);
        float away = begins;
        for (const float share : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
            away = std::min(away, engine::render::distance_to(box, eye + way * share));
        drawn->edit().colour.w = std::max((away - gone) / (begins - gone), 0.0f);
    }
}

}  // namespace

std::shared_ptr<const Arena> arena_with_mirages(const Arena& arena, Room room,
                                                const std::vector<qv_sim::geom::Vec2>& points, std::uint64_t seed) {
    std::vector<Piece> tall;
    std::ranges::copy_if(arena.layouts[room].pieces, std::back_inserter(tall), can_hide_fighter);
    if (tall.empty()) return nullptr;
    auto copy = std::make_shared<Arena>(arena);
    auto& layout = copy->layouts[room];
    layout.pieces.clear();
    layout.decorations.clear();
    for (std::size_t i = 0; i < points.size(); ++i) {
        Piece piece = tall[qv_base::mix64(seed + i) % tall.size()];
        piece.solid.center.x = points[i].x;
        piece.solid.center.y = points[i].y;
        layout.pieces.push_back(piece);
    }
    return copy;
}

void show_mirages(const View& view, const Scene& scene, RoomViews& views) {
    auto found = view.write<Mirages>(scene.root);
    if (!found) return view.put(scene.root, Mirages{});
    Mirages& mirages = found->unmarked();
    const auto& daze = scene.sim.fighters[scene.viewed].daze;
    const bool sees = scene.film == nullptr && qv_sim::game::is_dazed(scene.sim, scene.viewed);
    const Entity room = sees ? views.built[daze.room] : Entity{};
    if (room == mirages.room && (room == Entity{} || daze.began == mirages.began)) {
        if (mirages.root != Entity{}) fade(view, scene, mirages.root);
        return;
    }
    // They are already gone if their room was despawned.
    if (mirages.root != Entity{} && view.world().exists(mirages.root)) view.despawn(mirages.root);
    mirages = {.room = room, .began = daze.began};
    if (room == Entity{}) return;
    const qv_sim::arena::Site site{*scene.sim.arena, scene.sim.cube};
    std::vector<qv_sim::geom::Vec2> points;
    for (const Vec3 point : qv_sim::game::mirages(scene.sim, scene.viewed)) {
        const Vec3 place = room_coords(site, daze.room, point);
        points.push_back({place.x, place.y});
    }
    const auto arena = arena_with_mirages(*views.arena, daze.room, points, daze.began);
    if (arena == nullptr) return;
    mirages.root = view.spawn_child(room, Transform{}, engine::scene::Visibility::inherited, CensusKind::room_thing);
    build_things(view, scene, views, arena, daze.room, mirages.root);
}

}  // namespace qv_show::rooms
