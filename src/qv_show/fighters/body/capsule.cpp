#include "qv_show/fighters/body/capsule.hpp"

#include <algorithm>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

constexpr float nose_ahead = 0.15f, beacon_above = 0.45f;

struct Capsule {
    Entity body, nose, beacon, hand;
};

// The same for all.
struct CapsuleMeshes {
    Handle<Mesh> body, nose, beacon;
    Handle<scene::Material> grey;
};

// Stands on its tip.
Mesh cone(float radius, float height) {
    constexpr std::uint32_t sides = 32;
    Mesh mesh;
    for (std::uint32_t k = 0; k < sides; ++k) {
        const float angle = 2 * engine::pi * static_cast<float>(k) / sides;
        const Vec3 out{std::cos(angle), 0, std::sin(angle)};
        brenic_api::add_vertex(mesh, out * radius + Vec3{0, height / 2, 0}, out);
        brenic_api::add_vertex(mesh, out * radius + Vec3{0, height / 2, 0}, {0, 1, 0});
    }
    brenic_api::add_vertex(mesh, {0, -height / 2, 0}, {0, -1, 0});
    brenic_api::add_vertex(mesh, {0, height / 2, 0}, {0, 1, 0});
    for (std::uint32_t k = 0; k < sides; ++k) {
        const std::uint32_t next = (k + 1) % sides;
        brenic_api::add_triangle(mesh, 2 * k, 2 * next, 2 * sides);
        brenic_api::add_triangle(mesh, 2 * k + 1, 2 * sides + 1, 2 * next + 1);
    }
    return brenic_api::finished(std::move(mesh));
}

CapsuleMeshes make_meshes(const Scene& scene) {
    const auto& config = scene.sim.config->fighter;
    scene::Material grey;
    grey.base_colour = {0.85f, 0.85f, 0.85f, 1};
    const float straight = config.capsule_height / 2 - config.capsule_radius;
    return {Handle(engine::asset::capsule(config.capsule_radius, straight, 32, 16)),
            Handle(engine::asset::box({0.08f, 0.08f, 0.25f})), Handle(cone(0.11f, 0.18f)), Handle(grey)};
}

void put(const View& view, Entity part, const Transform& where) {
    if (auto place = view.write<Transform>(part)) place->set(where);
}

}  // namespace

void add_capsule(const View& view, const Scene& scene, Entity entity, Figure& figure) {
    const CapsuleMeshes* known = view.get<CapsuleMeshes>(scene.root);
    const CapsuleMeshes meshes = known != nullptr ? *known : make_meshes(scene);
    if (known == nullptr) view.put(scene.root, CapsuleMeshes(meshes));
    scene::Material material;
    const auto& config = *scene.sim.config;
    const auto home = config.races.race(scene.sim.fighters[figure.fighter].race).home_biome;
    material.base_colour = engine::with_w(linear(look_of(home).colour), 1);
    const Handle colour(material);
    const auto add = [&](const Handle<Mesh>& mesh, const Handle<scene::Material>& paint) {
        figure.parts.push_back(view.spawn_child(entity, Transform{}, scene::Drawn{mesh, paint}));
        return figure.parts.back();
    };
    const Capsule capsule{add(meshes.body, colour), add(meshes.nose, meshes.grey), add(meshes.beacon, colour),
                          view.spawn_child(entity, Transform{}, scene::Visibility::inherited)};
    figure.hand = capsule.hand;
    view.put(entity, Capsule(capsule));
}

void pose_capsule(const View& view, const Scene& scene, Entity entity, const Role& role) {
    const auto* capsule = view.get<Capsule>(entity);
    if (capsule == nullptr) return;
    const auto& config = scene.sim.config->fighter;
    const bool low = role.fighter.crouched || role.fighter.fall;
    const float height = qv_sim::game::body_height(scene.sim, low), eyes = qv_sim::game::eye_height(scene.sim, low);
    const float up = std::asin(std::clamp(dot(role.body.facing, role.body.up), -1.0f, 1.0f));
    const engine::Quat pitch = engine::about_axis({1, 0, 0}, -up);
    const Vec3 ahead = engine::rotate(pitch, {0, 0, config.capsule_radius + nose_ahead});
    put(view, capsule->body, {{0, height / 2, 0}, {}, {1, height / config.capsule_height, 1}});
    put(view, capsule->nose, {Vec3{0, eyes, 0} + ahead, pitch});
    put(view, capsule->beacon, {{0, height + beacon_above, 0}});
    put(view, capsule->hand, {Vec3{-0.3f, eyes - 0.3f, 0} + ahead * 0.5f, pitch});
}

}  // namespace qv_show::fighters
