#include "qv_show/plain/arena.hpp"

#include "engine/scene/components.hpp"
#include "qv_show/plain/room_mesh.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::plain {

namespace {

using engine::Quat;
using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;

struct Block {
    qv_cube::Block number = 0;
};
struct Floor {
    qv_cube::Room room = 0;
};
struct Light {
    Handle<scene::Material> lit, dark;
};

scene::Material matte(float brightness) {
    scene::Material out;
    out.base_colour = {brightness, brightness, brightness, 1};
    out.roughness = 0.9f;
    return out;
}

void build(const View& view, const Scene& scene) {
    const auto& arena = *scene.sim.arena;
    Light light{Handle(matte(1)), Handle(matte(0.1f))};
    std::vector<Entity> blocks;
    for (std::size_t block = 0; block < arena.blocks.size(); ++block)
        blocks.push_back(view.spawn_child(scene.root, Transform{}, Block{static_cast<qv_cube::Block>(block)}));
    for (qv_cube::Room room = 0; room < arena.frames.size(); ++room)
        view.spawn_child(blocks[arena.frames[room].block], Transform{}, Floor{room},
                         scene::Drawn{.mesh = Handle(room_mesh(arena, room)), .material = light.lit});
    view.put(scene.root, std::move(light));
}

Quat orientation(qv_cube::Orientation number) {
    using qv_sim::geom::turned;
    return engine::rotation_of({turned(number, {1, 0, 0}), turned(number, {0, 1, 0}), turned(number, {0, 0, 1}), {}});
}

// In the last moments before the lights go out they flicker.
bool is_lit(const Scene& scene, qv_cube::Room room) {
    if (!scene.sim.lit.has(room)) return false;
    for (const Blackout& blackout : scene.sim.calendar->blackouts)
        if (blackout.rooms.has(room) && blackout.flicker <= scene.sim.tick) return scene.sim.tick / 10 % 2 == 0;
    return true;
}

}  // namespace

void show_arena(const View& view, const Scene& scene) {
    const Light* light = view.get<Light>(scene.root);
    if (light == nullptr) return build(view, scene);

    const TapeFrame& frame = scene.frame;
    const Quat turning = frame.turning ? rotation(*frame.turning) : Quat{};
    view.each<Block, Write<Transform>>([&](const Block& block, Write<Transform> place) {
        Quat rotation = orientation(frame.cube.orientations[block.number]);
        if (frame.turning && cell_of(frame.cube, block.number)[frame.turning->move.axis] == frame.turning->move.layer)
            rotation = turning * rotation;
        place.set({.rotation = rotation});
    });
    view.each<Floor, Write<scene::Drawn>>([&](const Floor& floor, Write<scene::Drawn> drawn) {
        const Handle<scene::Material>& material = is_lit(scene, floor.room) ? light->lit : light->dark;
        if (drawn->material != material) drawn.edit().material = material;
    });
}

}  // namespace qv_show::plain
