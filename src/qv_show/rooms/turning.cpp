#include "qv_show/rooms/turning.hpp"

#include <algorithm>
#include <chrono>
#include <ranges>
#include <utility>

#include "engine/asset/library.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_sim/geom/turned.hpp"

namespace qv_show::rooms {

namespace {

using engine::Quat;
using engine::Transform;
using engine::ecs::View;
using engine::ecs::Write;
using engine::scene::Drawn;

constexpr qv_base::Log log{"qv_show::rooms"};

struct CutView {
    Move move;
    bool turns = false;  // with the layer
};

Quat orientation(qv_cube::Orientation number) {
    using qv_sim::geom::turned;
    return engine::rotation_of({turned(number, {1, 0, 0}), turned(number, {0, 1, 0}), turned(number, {0, 0, 1}), {}});
}

}  // namespace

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

void show_cut_faces(const View& view, const Scene& scene, RoomViews& views) {
    // Cuts through a Cube that hasn't finished loading would look strange.
    if (!views.is_loaded) views.is_loaded = view.get<engine::asset::Library>()->loading() == 0;
    if (!views.is_loaded) return;
    const std::optional<Move> move = scene.frame.turning ? std::optional(scene.frame.turning->move) : std::nullopt;
    if (move == views.cut) return;
    views.cut = move;
    view.each<engine::ecs::With<CutView>>([&](Entity entity) { view.despawn(entity); });
    if (!move) return;
    const auto start = std::chrono::steady_clock::now();
    const auto& shape = views.arena->shape;
    for (const int border : {move->layer + 0, move->layer + 1}) {
        if (border == 0 || border == shape.size) continue;
        const float offset = cut(shape, border);
        for (const float way : {-1.0f, 1.0f}) {
            const bool turns = (way > 0) == (border == move->layer + 1);  // which side the face closes
            CutMeshes meshes = cut_face(*views.arena, move->axis, offset, way);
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
              milliseconds(std::chrono::steady_clock::now() - start));
}

}  // namespace qv_show::rooms
