#include "qv_show/fighters/held_cube.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/happened.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::Vec4;
using engine::asset::Handle;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

constexpr float seconds_up = 0.3f, settle = 0.08f, glow = 1.7f;
constexpr Tick longest = 240;  // ticks that it is held at most after the turn was requested
constexpr Vec3 body_colour{0.06f, 0.06f, 0.07f};

struct HeldCube {
    FighterId holder = no_fighter;
    Tick until = 0;
    float level = 0;  // of its light and size
    Handle<scene::Material> material;
    qv_cube::Cube cube;  // that its meshes show
    std::optional<qv_cube::Move> turning;
    std::optional<engine::Quat> turned;  // its rotation in the hands
    Entity all, layer;
};

void read_events(const Scene& scene, HeldCube& held) {
    for (const TimedEvent& happened : scene.events)
        if (const auto* twist = std::get_if<PlayerTwist>(&happened.event)) {
            held.holder = twist->fighter;
            held.until = std::min(twist->end, happened.tick + longest);
        }
    if (scene.turns_cube) {
        held.holder = scene.player;
        held.until = scene.frame.tick + 1;
    }
}

void build(const View& view, const Scene& scene, HeldCube& held) {
    const auto move = scene.frame.turning ? std::optional(scene.frame.turning->move) : std::nullopt;
    if (held.all && held.cube == scene.frame.cube && held.turning == move) return;
    held.cube = scene.frame.cube;
    held.turning = move;
    const auto mesh = [&](bool in_layer) { return Handle(held_cube(held.cube, scene.sim, move, in_layer)); };
    const auto drawn = [&](bool in_layer) {
        return scene::Drawn{
            .mesh = mesh(in_layer), .material = held.material, .casts_shadow = false, .receives_shadow = false};
    };
    // The entity is kept: a new one would be missing from the next frame.
    if (auto all = view.write<scene::Drawn>(held.all))
        all->edit().mesh = mesh(false);
    else
        held.all =
            view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::camera, drawn(false));
    if (held.layer) view.despawn(held.layer);
    held.layer = move ? view.spawn_child(held.all, Transform{}, drawn(true)) : Entity{};
}

// Turns the Cube so that the face under the holder is on top, and what lies ahead of him points ahead.
engine::Quat rotation_in_hands(const TapeFrame& frame, const Body& body, Vec3 view) {
    const auto face = qv_sim::geom::spot_under(frame.shape, body.feet).face;
    Vec3 up, ahead;
    up[qv_cube::axis_of(face)] = static_cast<float>(qv_cube::sign(qv_cube::side_of(face)));
    const std::uint8_t rows = qv_cube::row_axis(face), columns = qv_cube::column_axis(face);
    const std::uint8_t nearest = std::abs(view[rows]) > std::abs(view[columns]) ? rows : columns;
    ahead[nearest] = view[nearest] < 0 ? -1.0f : 1.0f;
    return engine::inverse(engine::rotation_of({cross(ahead, up), up, ahead * -1.0f, {}}));
}

// None while it isn't visible.
std::optional<Transform> place_of(const View& view, const Scene& scene, FighterId holder) {
    if (scene.eye.outside > 0.5f || !scene.sim.fighters[holder].is_standing()) return {};
    const auto moved = [](const Transform& from, Vec3 at, const engine::Quat& turn, float size) {
        return Transform{
            from.translation + engine::rotate(from.rotation, at), from.rotation * turn, {size, size, size}};
    };
    if (is_in_first_person(scene, holder))
        return moved(scene.eye.place, {0, -0.05f, -0.16f}, engine::about_axis({1, 0, 0}, 0.75f), 0.042f);
    const auto* points = view.get<HandPoints>(scene.root);
    if (scene.opacity[holder] < 0.5f || points == nullptr || !points->hands[holder]) return {};
    const auto* hand = view.get<scene::Place>(points->hands[holder]);
    if (hand == nullptr) return {};
    const Body& body = scene.frame.fighters[holder];
    const Transform hands{hand->world.translation, upright_rotation(body.up, body.facing)};
    return moved(hands, {0.035f, 0.1f, 0.04f}, engine::about_axis({0, 1, 0}, engine::pi), 0.16f);
}

Vec4 light(Vec3 srgb) { return engine::with_w(linear(srgb), 1); }

struct Box {
    Vec3 middle, half;
};
void add_box(Mesh& mesh, const Box& box, Vec4 colour) {
    for (std::size_t axis = 0; axis < 3; ++axis)
        for (const float sign : {-1.0f, 1.0f}) {
            Vec3 out, u, v, normal;
            normal[axis] = sign;
            out[axis] = sign * box.half[axis];
            u[(axis + 1) % 3] = box.half[(axis + 1) % 3];
            v[(axis + 2) % 3] = box.half[(axis + 2) % 3];
            const Vec3 at = box.middle + out;
            brenic_api::add_quad(mesh, {at - u - v, at + u - v, at + u + v, at - u + v},
                                 {normal, normal, normal, normal}, colour);
        }
}

}  // namespace

Mesh held_cube(const qv_cube::Cube& cube, const Sim& sim, std::optional<qv_cube::Move> layer, bool in_layer) {
    const int size = cube.size;
    const float small = 0.96f / static_cast<float>(size);
    Mesh mesh;
    for (int x = 0; x < size; ++x)
        for (int y = 0; y < size; ++y)
            for (int z = 0; z < size; ++z) {
                const std::array<int, 3> at{x, y, z};
                const auto outside = [&](int i) { return i == 0 || i == size - 1; };
                if (std::ranges::none_of(at, outside)) continue;
                if (in_layer != (layer && at[layer->axis] == layer->layer)) continue;
                Box box{{}, {small / 2, small / 2, small / 2}};
                for (std::size_t axis = 0; axis < 3; ++axis)
                    box.middle[axis] = (static_cast<float>(at[axis]) + 0.5f) / static_cast<float>(size) - 0.5f;
                add_box(mesh, box, light(body_colour));
                for (std::size_t axis = 0; axis < 3; ++axis) {
                    if (!outside(at[axis])) continue;
                    const auto side = at[axis] == 0 ? qv_cube::Side::neg : qv_cube::Side::pos;
                    const auto face = qv_cube::face_towards(static_cast<std::uint8_t>(axis), side);
                    const qv_cube::Cell cell{static_cast<std::uint8_t>(x), static_cast<std::uint8_t>(y),
                                             static_cast<std::uint8_t>(z)};
                    const auto room = qv_cube::room_at(cube, face, cell);
                    if (!room) continue;
                    Box plate{box.middle, {0.43f * small, 0.43f * small, 0.43f * small}};
                    plate.middle[axis] += 0.51f * small * static_cast<float>(qv_cube::sign(side));
                    plate.half[axis] = 0.02f * small;
                    add_box(mesh, plate, light(look_of(sim.arena->layouts[*room].biome).colour));
                }
            }
    return brenic_api::finished(std::move(mesh));
}

void show_held_cube(const View& view, const Scene& scene) {
    auto found = view.write<HeldCube>(scene.root);
    if (!found) {
        scene::Material material;
        material.lit = material.fog = false;
        HeldCube held{.material = Handle(material)};
        read_events(scene, held);  // a single picture gets earlier events in this frame only
        return view.put(scene.root, std::move(held));
    }
    HeldCube& held = found->unmarked();
    read_events(scene, held);
    const bool wanted = held.holder != no_fighter && scene.frame.tick < held.until;
    if (auto points = view.write<HandPoints>(scene.root))
        points->unmarked().cube_holder = wanted ? held.holder : no_fighter;
    if (held.level == 0) held.turned.reset();
    const float way = scene.eased ? scene.seconds / seconds_up : 1;
    held.level = std::clamp(held.level + (wanted ? way : -way), 0.0f, 1.0f);
    const auto place = held.level > 0 ? place_of(view, scene, held.holder) : std::nullopt;
    if (place) build(view, scene, held);
    if (!held.all) return;
    if (auto visibility = view.write<scene::Visibility>(held.all))
        visibility->set(place ? scene::Visibility::inherited : scene::Visibility::hidden);
    auto at = view.write<Transform>(held.all);
    if (!place || !at) return;
    const Body& body = scene.frame.fighters[held.holder];
    const engine::Quat seen = rotation_in_hands(scene.frame, body, body.facing);
    if (!held.turned || !scene.eased) held.turned = seen;
    // During a turn it is held still: the holder may be riding on the layer.
    const bool follows = wanted && !scene.frame.turning;
    if (follows) held.turned = slerp(*held.turned, seen, 1 - std::exp(-scene.seconds / settle));
    at->set({place->translation, place->rotation * *held.turned, place->scale * held.level});
    if (auto turned = held.layer ? view.write<Transform>(held.layer) : std::nullopt; turned && scene.frame.turning)
        turned->set({{}, rotation(*scene.frame.turning)});
    const float bright = glow * held.level;
    if (held.material.get()->base_colour.x != bright) held.material.edit().base_colour = {bright, bright, bright, 1};
}

}  // namespace qv_show::fighters
