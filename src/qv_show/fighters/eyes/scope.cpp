#include "qv_show/fighters/eyes/scope.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/clips.hpp"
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
using engine::scene::Visibility;

constexpr float before = 0.1f;  // metres in front of the eye
constexpr float high = 0.9f;    // share of the picture's height that it fills

constexpr float kick_seconds = 0.35f;

struct Scope {
    Entity tube;
};

struct Ring {
    float radius;
    Vec4 colour;
};
constexpr Vec4 light{0.05f, 0.5f, 0.6f, 1}, dark{0.002f, 0.003f, 0.004f, 1};
// The shadow inside the tube; its bright edge, and the black around it, which hides everything else.
constexpr std::array shadow{Ring{0.8f, {0, 0, 0, 0}}, Ring{0.985f, {0, 0, 0, 0.75f}}};
constexpr std::array wall{Ring{0.985f, light}, Ring{0.995f, light}, Ring{0.996f, dark}, Ring{6, dark}};

void add_corner(Mesh& mesh, Vec3 at, Vec4 colour) {
    mesh.positions.push_back(at);
    mesh.normals.push_back({0, 0, 1});
    mesh.colours.push_back(colour);
}

void add_hair(Mesh& mesh, Vec3 way, float from, float to, float half) {
    const Vec3 side{-way.y * half, way.x * half, 0};
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    for (const Vec3 at : {way * from - side, way * to - side, way * to + side, way * from + side})
        add_corner(mesh, at, {0, 0, 0, 0.85f});
    for (const std::uint32_t i : {0U, 1U, 2U, 0U, 2U, 3U}) mesh.indices.push_back(first + i);
}

// Rings around the line of sight; the tube has a radius of 1.
Mesh tube(std::span<const Ring> rings) {
    constexpr std::uint32_t sides = 72;
    Mesh mesh;
    for (const Ring& ring : rings)
        for (std::uint32_t i = 0; i < sides; ++i) {
            const float angle = 2 * engine::pi * static_cast<float>(i) / sides;
            add_corner(mesh, Vec3{std::cos(angle), std::sin(angle), 0} * ring.radius, ring.colour);
        }
    for (std::uint32_t ring = 0; ring + 1 < rings.size(); ++ring)
        for (std::uint32_t i = 0; i < sides; ++i) {
            const std::uint32_t a = ring * sides + i, b = ring * sides + (i + 1) % sides;
            for (const std::uint32_t corner : {a, a + sides, b + sides, a, b + sides, b})
                mesh.indices.push_back(corner);
        }
    mesh.bounds = {{-6, -6, 0}, {6, 6, 0}};
    return mesh;
}

Mesh sight() {
    Mesh mesh = tube(shadow);
    for (const Vec3 way : {Vec3{1, 0, 0}, Vec3{-1, 0, 0}, Vec3{0, -1, 0}}) {
        add_hair(mesh, way, 0.1f, 0.98f, 0.0018f);
        add_hair(mesh, way, 0.45f, 0.98f, 0.007f);
    }
    return mesh;
}

Entity make(const View& view, const Scene& scene) {
    const Entity scope = view.spawn_child(scene.root, Transform{}, Visibility::hidden, CensusKind::camera);
    const auto add = [&](Mesh mesh, engine::render::AlphaMode mode) {
        engine::scene::Material material;
        material.lit = material.fog = false;
        material.alpha_mode = mode;
        view.spawn_child(scope, Transform{}, Visibility::inherited, CensusKind::camera,
                         engine::scene::Drawn{.mesh = Handle(std::move(mesh)),
                                              .material = Handle(std::move(material)),
                                              .casts_shadow = false,
                                              .receives_shadow = false,
                                              .never_culled = true});
    };
    add(tube(wall), engine::render::AlphaMode::opaque);
    add(sight(), engine::render::AlphaMode::blend);
    return scope;
}

}  // namespace

float scoped(const Scene& scene) {
    if (!scene.eye.follows || scene.eye.outside > 0 || scene.eye.near <= 0.6f) return 0;
    const float left = std::tan(scene.eye.angle / 2) / std::tan(scene.quality.angle / 2);
    return std::clamp(2 * (1 - left), 0.0f, 1.0f);  // the scope halves the tangent
}

void show_scope(const View& view, const Scene& scene) {
    const auto* scope = view.get<Scope>(scene.root);
    const float share = scoped(scene);
    if (scope == nullptr) {
        if (share > 0.01f) view.put(scene.root, Scope{make(view, scene)});
        return;
    }
    if (auto visibility = view.write<Visibility>(scope->tube))
        visibility->set(share > 0.01f ? Visibility::inherited : Visibility::hidden);
    if (share <= 0.01f) return;
    const float since = seconds_since_attack(scene, scene.sim.fighters[scene.viewed]) / kick_seconds;
    const float kick = since < 1 ? std::clamp(12 * since, 0.0f, 1.0f) * (1 - since) * (1 - since) : 0;
    // It closes in from the edges of the picture.
    const float size = before * std::tan(scene.eye.angle / 2) * high * (3 - 2 * share) * (1 + 0.06f * kick);
    const Transform& eye = scene.eye.place;
    const Vec3 at{0, 0.1f * size * kick, -before};
    if (auto place = view.write<Transform>(scope->tube))
        place->set({eye.translation + engine::rotate(eye.rotation, at), eye.rotation, {size, size, 1}});
}

}  // namespace qv_show::fighters
