#include "qv_show/poster/cover.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/effects/glows/shapes.hpp"
#include "qv_show/poster/cast.hpp"
#include "qv_show/poster/composition.hpp"
#include "qv_show/poster/lettering.hpp"
#include "qv_show/sky/pattern.hpp"

namespace qv_show::poster {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;
namespace render = engine::render;

constexpr std::string_view title = "QUARVEL";

scene::Material make_material(Vec3 colour, float roughness, float metallic, Vec3 emission = {}) {
    scene::Material out;
    out.base_colour = engine::with_w(colour, 1);
    out.roughness = roughness;
    out.metallic = metallic;
    out.emission = emission;
    return out;
}

// A block whose edges catch the light.
engine::asset::Mesh block(Vec3 half, float bevel) {
    engine::asset::Mesh mesh;
    const auto corner = [&](std::size_t axis, Vec3 sign) {
        Vec3 p;
        for (std::size_t a = 0; a < 3; ++a) p[a] = sign[a] * (half[a] - (a == axis ? 0 : bevel));
        return p;
    };
    for (std::size_t axis = 0; axis < 3; ++axis) {
        const std::size_t u = (axis + 1) % 3, v = (axis + 2) % 3;
        for (const float s : {-1.0f, 1.0f}) {
            Vec3 normal;
            normal[axis] = s;
            std::array<Vec3, 4> face;
            constexpr std::pair<float, float> around[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
            for (std::size_t i = 0; i < 4; ++i) {
                Vec3 sign;
                sign[axis] = s;
                sign[u] = around[i].first;
                sign[v] = around[i].second;
                face[i] = corner(axis, sign);
            }
            brenic_api::add_quad(mesh, face, {normal, normal, normal, normal});
            // The edge to the face on the side of u.
            for (const float t : {-1.0f, 1.0f}) {
                Vec3 low, high;
                low[axis] = high[axis] = s;
                low[u] = high[u] = t;
                low[v] = -1;
                high[v] = 1;
                Vec3 across;
                across[axis] = s;
                across[u] = t;
                across = engine::normalized(across);
                brenic_api::add_quad(mesh, {corner(axis, low), corner(axis, high), corner(u, high), corner(u, low)},
                                     {across, across, across, across});
            }
        }
    }
    for (int i = 0; i < 8; ++i) {
        const Vec3 sign{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
        const std::array<Vec3, 3> points{corner(0, sign), corner(1, sign), corner(2, sign)};
        brenic_api::add_polygon(mesh, points, engine::normalized(sign));
    }
    return brenic_api::finished(std::move(mesh));
}

// Steps of plates with light between them.
void lay_deck(const View& view, Entity stage, float step) {
    constexpr float side = 1.1f, gap = 0.04f, bevel = 0.025f, half = side / 2 - gap / 2;
    const Handle plate(block({half, 0.5f, half}, bevel));
    const Handle metal(make_material({0.04f, 0.055f, 0.09f}, 0.85f, 0));
    const Handle light(make_material({}, 0.5f, 0, {0.3f, 1.6f, 2.6f}));
    const Handle seam(engine::asset::box({half - bevel, 0.01f, gap / 2}));
    for (int row = -3; row <= 4; ++row) {
        const float floor = step * static_cast<float>(std::max(-row, 0)), z = static_cast<float>(row) * side;
        for (int column = -6; column <= 6; ++column) {
            const float x = static_cast<float>(column) * side;
            view.spawn_child(stage, Transform{{x, floor - 0.5f, z}}, scene::Drawn{plate, metal});
            if (row <= 0)
                view.spawn_child(stage, Transform{{x, floor - 0.012f, z + side / 2}},
                                 scene::Drawn{.mesh = seam, .material = light, .casts_shadow = false});
        }
    }
}

// A podium for the fighter in front of the others.
void raise_podium(const View& view, Entity stage, Vec3 top) {
    constexpr Vec3 half{0.62f, 0.5f, 0.5f};
    view.spawn_child(
        stage, Transform{top - Vec3{0, half.y, 0}},
        scene::Drawn{Handle(block(half, 0.025f)), Handle(make_material({0.04f, 0.055f, 0.09f}, 0.85f, 0))});
    view.spawn_child(stage, Transform{top + Vec3{0, -0.03f, half.z}},
                     scene::Drawn{.mesh = Handle(engine::asset::box({half.x - 0.03f, 0.008f, 0.006f})),
                                  .material = Handle(make_material({}, 0.5f, 0, {0.3f, 1.6f, 2.6f})),
                                  .casts_shadow = false});
}

// Lamps that make the colours of the Cube's sides visible from afar.
void add_cube_light(const View& view, const Scene& scene, const Title& place) {
    const float radius = bounding_radius(scene.frame.shape);
    const Vec3 towards = engine::normalized(place.camera.translation);
    const Vec3 right = engine::rotate(place.camera.rotation, {1, 0, 0}),
               up = engine::rotate(place.camera.rotation, {0, 1, 0});
    for (const Vec3 side : {right * -0.9f + up * 0.5f, right * 0.9f + up * 0.5f, up * 1.3f})
        view.spawn_child(scene.root, Transform{engine::normalized(towards + side) * (2.2f * radius)},
                         scene::Lamp{{.colour = {1, 0.97f, 0.92f}, .lumens = 6e8f, .range = 6 * radius, .radius = 4}});
}

void light_stage(const View& view, Entity stage, const Transform& place) {
    view.each<Write<scene::Sun>, Write<Transform>>([&](Write<scene::Sun> sun, Write<Transform> at) {
        sun.edit().light = {.colour = {1, 0.93f, 0.84f},
                            .lux = 2600,
                            .shadows = render::ShadowRules{.size = 4096, .first_reach = 9, .reach = 16}};
        at.set(engine::looking_at(engine::rotate(place.rotation, {-3.0f, 4.2f, 2.2f}), {}));
    });
    view.each<Write<scene::Camera>>([](Write<scene::Camera> camera) {
        camera.edit().lens.grading = {.saturation = 1.05f, .contrast = 1.04f};
        camera.edit().lens.smoothing = render::Smoothing::taa;
    });
    view.insert(scene::Surroundings{
        render::Ambient::outdoors({1, 0.75f, 0.55f}, {0.5f, 0.45f, 0.6f}, {0.1f, 0.2f, 0.35f}, 45)});
    struct Light {
        Vec3 at, colour;
        float lumens;
    };
    constexpr Light lights[] = {
        {{-4.2f, 2.6f, -3.2f}, {1, 0.6f, 0.32f}, 900'000},
        {{4.4f, 2.6f, -3.2f}, {0.3f, 0.7f, 1}, 1'400'000},
        {{3.8f, 1.6f, 3.4f}, {0.2f, 0.5f, 1}, 110'000},
    };
    for (const Light& light : lights)
        view.spawn_child(stage, Transform{light.at},
                         scene::Lamp{{.colour = light.colour, .lumens = light.lumens, .range = 12, .radius = 0.25f}});
}

void build_title(const View& view, const Scene& scene, const Title& place, float aspect,
                 const Composition& composition) {
    constexpr float away = 4.2f;
    const float height = 2 * away * std::tan(place.angle / 2);
    const float unit = composition.title_width * height * std::min(aspect, composition.aspect) / title_width(title);
    const Vec3 ahead = engine::rotate(place.camera.rotation, {0, 0, -1});
    const Vec3 towards = ray(place, aspect, composition.title);
    const Entity sign =
        view.spawn_child(scene.root, Transform{place.camera.translation + towards * (away / dot(towards, ahead)),
                                               place.camera.rotation,
                                               {unit, unit, unit}});
    // Bright blocks in front of larger dark ones, so that the title stands out from whatever is behind it.
    const Handle brick(block({0.497f, 0.497f, 0.5f}, 0.05f)), back(engine::asset::box({0.86f, 0.86f, 0.1f}));
    // White above, and blue like the lights of the deck below.
    std::vector<Handle<scene::Material>> lights;
    for (std::uint32_t row = 0; row < title_rows; ++row) {
        const float share = static_cast<float>(row) / (title_rows - 1);
        lights.emplace_back(make_material({0.3f, 0.3f, 0.3f}, 0.4f, 0,
                                          Vec3{1.5f, 1.5f, 1.5f} * (1 - share) + Vec3{0.12f, 0.75f, 1.6f} * share));
    }
    const Handle dark(make_material({0.004f, 0.006f, 0.012f}, 0.9f, 0));
    for (const TitleBlock& one : title_blocks(title)) {
        const Vec3 at{one.x - title_width(title) / 2, one.y - static_cast<float>(title_rows) / 2, 0};
        view.spawn_child(sign, Transform{at},
                         scene::Drawn{.mesh = brick, .material = lights[one.row], .casts_shadow = false});
        view.spawn_child(sign, Transform{at - Vec3{0, 0, 0.6f}},
                         scene::Drawn{.mesh = back, .material = dark, .casts_shadow = false});
    }
}

// Glowing haze and embers in the air, turned to the camera.
void fill_air(const View& view, Entity stage, const Transform& camera) {
    const Handle square(effects::square());
    const Handle soft(effects::soft_glow());
    const auto shine = [&](Vec3 at, Vec3 size, Vec3 colour) {
        view.spawn_child(
            stage, Transform{at, camera.rotation, size},
            scene::Drawn{.mesh = square, .material = Handle(effects::light_of(colour, soft)), .casts_shadow = false});
    };
    shine({0, 0.8f, -4}, {9, 0.7f, 1}, {0.2f, 0.12f, 0.08f});
    sky::RandomStream random(cover_seed, 0);
    constexpr Vec3 embers[] = {{3, 1.3f, 0.4f}, {2.4f, 0.8f, 0.25f}, {0.5f, 1.5f, 2.4f}};
    for (int i = 0; i < 150; ++i) {
        const Vec3 at{random.between(-4, 4), random.between(0.1f, 3.4f), random.between(-3, 3.5f)};
        const float size = random.between(0.006f, 0.022f), brightness = random.between(0.4f, 1);
        shine(at, {size, size, size}, embers[random.whole() % std::size(embers)] * brightness);
    }
}

struct Built {};

void build(const View& view, const Scene& scene, const Cover& cover, float aspect) {
    view.put(scene.root, Built{});
    const Composition composition = composition_of(cover, aspect);
    const Title place = place_of(composition, aspect, bounding_radius(scene.frame.shape));
    const Entity stage = view.spawn_child(scene.root, place.stage);
    lay_deck(view, stage, composition.step);
    light_stage(view, stage, place.stage);
    for (const Mark& mark : composition.cast) {
        Model model = model_for(mark.race);
        model.fires = mark.fires;
        put_on_stage(view, stage, model, {mark.at, engine::about_axis({0, 1, 0}, engine::radians(mark.degrees))});
    }
    if (const Vec3 first = composition.cast.front().at; first.y > 0) raise_podium(view, stage, first);
    add_cube_light(view, scene, place);
    fill_air(view, stage, engine::looking_at(composition.cube.eye, composition.cube.target));
    if (cover.title) build_title(view, scene, place, aspect, composition);
}

}  // namespace

void show_cover(const View& view, const Scene& scene, const Cover& cover, float aspect) {
    if (view.get<Built>(scene.root) == nullptr) build(view, scene, cover, aspect);
    pose_all(view);
}

void write_slogan(engine::ui::Tree& tree, const Cover& cover) {
    const engine::Vec2 picture = tree.size();
    const Composition composition = composition_of(cover, picture.x / picture.y);
    const float size = std::min(picture.y * 0.028f, picture.x * 0.032f);
    using namespace engine::ui;
    tree.box({.width = all,
              .along = Place::centre,
              .pin = Pin{.left = units(0), .top = share(composition.slogan_down), .right = units(0)}},
             [&] {
                 tree.text(capitals(cover.slogan), {.size = size,
                                                    .colour = {0.86f, 0.93f, 1, 1},
                                                    .spacing = 0.32f * size,
                                                    .shadow = {0.06f * size, 0.06f * size}});
             });
}

}  // namespace qv_show::poster
