#include "qv_show/effects/glows/draw_glows.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "engine/scene/components.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/effects/glows/glows.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/effects/glows/shapes.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::arena::Walls;
namespace scene = engine::scene;

constexpr std::size_t most = 1600, most_basic = 700, most_flares = 4;

// The share of its radius that the light of a hoop reaches to either side.
constexpr float hoop_width(std::size_t step) { return 0.0125f * static_cast<float>(1u << step); }

struct Look {
    Handle<Mesh> mesh;
    Handle<scene::Material> material, held;  // `held`: in first person
};

struct Pool {
    std::array<Look, shape_count> looks;
    std::array<std::vector<Entity>, 2 * shape_count> entities;  // the second half: of held glows
    std::vector<Entity> flares;

    Look& look(Shape shape, std::size_t step = 0) { return looks[static_cast<std::size_t>(shape) + step]; }
};

// ---- How each shape looks

constexpr Vec3 white{1, 1, 1};

// It covers what lies behind it instead of being added to that.
scene::Material alpha_blended(scene::Material light) {
    light.alpha_mode = engine::render::AlphaMode::blend;
    return light;
}

void add_pictures(const View& view, Pool& pool) {
    const auto add = [&](Shape shape, scene::Material material, Mesh mesh = square()) {
        const Handle shared(std::move(material));
        pool.look(shape) = {Handle(std::move(mesh)), shared, shared};
    };
    const Handle<engine::asset::Image> ball = make_texture(view, soft_ball);
    add(Shape::ball, light_of(white, ball));
    add(Shape::haze, light_of(white, make_texture(view, soft_glow)));
    add(Shape::dust, alpha_blended(light_of(white, make_texture(view, soft_cloud))));
    add(Shape::gloom, alpha_blended(light_of(white, ball)));
    add(Shape::scar, alpha_blended(light_of({}, make_texture(view, splash))));
    add(Shape::mouth, alpha_blended(light_of(white, make_texture(view, whirl))), disc());
}

void add_barriers(const View& view, Pool& pool) {
    scene::Material cells = light_of(white, make_texture(view, honeycomb));
    const Handle tall(fading_near_eye(light_of(white, cells.base_image)));
    pool.look(Shape::column) = {Handle(column()), tall, tall};
    cells.uv_transform = {{{4, 0, 0, 0}, {0, 4, 0, 0}}};
    pool.look(Shape::pane) = {Handle(square()), Handle(fading_near_eye(cells, barrier_near_light)), Handle(cells)};
}

void add_bars(Pool& pool) {
    scene::Material bright = light_of(white);
    bright.cull = engine::gpu::Cull::back;
    pool.look(Shape::bar) = {Handle(bar()), Handle(fading_near_eye(bright)), Handle(bright)};
    const Handle dark(fading_near_eye(alpha_blended(light_of(white))));
    pool.look(Shape::shadow) = {Handle(bar()), dark, dark};
}

// Double-sided lines of light. Some have a mesh for each step of growth or thickness.
void add_lines(Pool& pool) {
    const Handle both_sides(fading_near_eye(light_of(white))), steady(light_of(white));
    pool.look(Shape::spike) = {Handle(streak()), both_sides, steady};
    pool.look(Shape::spark) = {Handle(spark()), both_sides, steady};
    pool.look(Shape::ring) = {Handle(ring_wave(0.08f, 96)), both_sides, steady};
    pool.look(Shape::rims) = {Handle(column_rims()), both_sides, both_sides};
    for (std::size_t i = 0; i < arc_steps; ++i) pool.look(Shape::arc, i) = {Handle(swept(i)), both_sides, both_sides};
    for (std::size_t i = 0; i < hoop_steps; ++i)
        pool.look(Shape::hoop, i) = {Handle(hoop(hoop_width(i), i == 0 ? 128 : 64)), both_sides, steady};
}

void add_edges(Pool& pool, const qv_sim::config::EraserConfig& eraser) {
    const Handle dark(alpha_blended(light_of(white)));
    for (std::size_t i = 0; i < edge_steps; ++i) {
        const float grown = static_cast<float>(i) / static_cast<float>(edge_steps - 1);
        const float radius = eraser.radius_start + (eraser.radius_end - eraser.radius_start) * grown;
        const float high = std::min(2 * radius / std::max(eraser.radius_end, 0.1f), 1.0f);
        pool.look(Shape::edge, i) = {Handle(eraser_edge(radius, 0.45f * high)), dark, {}};
    }
}

Pool make_pool(const View& view, const Scene& scene) {
    Pool pool;
    add_pictures(view, pool);
    add_barriers(view, pool);
    add_bars(pool);
    add_lines(pool);
    add_edges(pool, scene.sim.config->fighter.eraser);
    return pool;
}

// ---- Where it is drawn

// How much of a wall stands between two points: 1 for its whole thickness.
float wall_between(const Walls& walls, Vec3 from, Vec3 to) {
    const float away = distance(from, to);
    const Vec3 way = (to - from) * (1 / away);
    const auto& sight = line_rules(qv_sim::arena::For::Sight);
    const auto near = cast_at_walls(walls, sight, from, way, away);
    if (!near) return 0;
    const auto far = cast_at_walls(walls, sight, to, way * -1.0f, away);
    const float between = away - near->distance - (far ? far->distance : 0);
    return std::clamp(between / (2 * qv_sim::arena::wall_half_thickness), 0.0f, 1.0f);
}

// Moves a haze towards the eye and shrinks it by as much, so that neither things inside it nor the floor below cut it
// off. Behind a wall it moves away instead, or it would shine through.
Transform facing(const Transform& eye, Transform haze, Vec3 floor, const Walls& walls) {
    haze.rotation = eye.rotation;
    const Vec3 way = eye.translation - haze.translation;
    const float away = length(way), radius = haze.scale.x;
    if (away < 0.01f) return haze;
    constexpr float seen = 0.8f;  // of its radius
    const float high = std::max(dot(way, floor), 0.0f), low = seen * radius * length(cross(way, floor)) / away;
    const float over_floor = low > 0 ? std::min(low / (low + high), 0.6f) : 0;
    float share = std::max(std::min(seen * radius / away, 0.5f), over_floor);
    share -= (share + seen * radius / away) * wall_between(walls, eye.translation, haze.translation);
    return {haze.translation + way * share, haze.rotation, haze.scale * (1 - share)};
}

// Turns the broad side of a streak to the eye. One that flies towards the eye or away from it is still as long as wide.
Transform lengthwise(const Transform& eye, Transform streak) {
    const Vec3 ahead = engine::rotate(streak.rotation, {0, 0, -1}), way = ahead * streak.scale.z;
    const Vec3 view = eye.translation - (streak.translation + way * 0.5f);
    const float away = length(view), aside = length(cross(ahead, view));
    if (away < 1e-3f) return streak;
    const Vec3 across = aside > 1e-4f * away ? engine::normalized(ahead * dot(view, view) - view * dot(ahead, view))
                                             : engine::rotate(eye.rotation, {0, 1, 0});
    const float lacks = std::max(2 * streak.scale.x - streak.scale.z * aside / away, 0.0f);
    const Vec3 drawn = way + across * lacks;
    Transform place = engine::looking_at(streak.translation - across * (lacks / 2),
                                         streak.translation - across * (lacks / 2) + drawn, view);
    place.scale = {streak.scale.x, 1, length(drawn)};
    return place;
}

// A hoop thinner than a pixel or two would break up into dashes, so it is drawn thicker, and dimmer by as much.
// `pixel`: the size of a pixel in metres where the hoop is.
void thicken(Glow& hoop, float pixel) {
    constexpr float least = 1.25f;  // pixels to either side
    const float radius = std::max(hoop.place.scale.x, 1e-3f);
    std::size_t step = radius < 1.2f ? 1 : 0;
    const float wanted = hoop_width(step), seen = std::max(least * pixel / radius, wanted);
    while (step + 1 < hoop_steps && hoop_width(step) < seen) ++step;
    hoop.colour *= wanted / std::max(hoop_width(step), seen);
    hoop.shape = static_cast<Shape>(static_cast<std::size_t>(Shape::hoop) + step);
}

// ---- Drawing

Entity spawn_glow(const View& view, const Scene& scene, const Pool& pool, std::size_t row, const Glow& glow,
                  scene::Visibility visibility) {
    const Look& look = pool.looks[row % shape_count];
    return view.spawn_child(scene.root, glow.place, visibility, CensusKind::pool,
                            scene::Drawn{.mesh = look.mesh,
                                         .material = row < shape_count ? look.material : look.held,
                                         .colour = engine::with_w(glow.colour, glow.opacity),
                                         .casts_shadow = false});
}

// Draws the flares that light up most of the picture. If shots replaced one that lasts, the whole room would flicker.
void show_flares(const View& view, const Scene& scene, Glows& glows, Pool& pool) {
    const bool wanted = scene.quality.full_effects && scene.quality.lamps;
    const std::size_t count = wanted ? std::min(glows.flares.size(), most_flares) : 0;
    const auto seen = [&](const Flare& flare) {
        const Vec3 way = flare.at - scene.eye.place.translation;
        return flare.lumens / (30 + dot(way, way));
    };
    std::ranges::stable_sort(glows.flares, std::greater{}, seen);
    while (pool.flares.size() < count)
        pool.flares.push_back(
            view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::pool, scene::Lamp{}));
    for (std::size_t i = 0; i < pool.flares.size(); ++i) {
        if (auto visibility = view.write<scene::Visibility>(pool.flares[i]))
            visibility->set(i < count ? scene::Visibility::inherited : scene::Visibility::hidden);
        if (i >= count) continue;
        const Flare& flare = glows.flares[i];
        // Inside the player's own chest it would light little but his hands, so it shines over his shoulder.
        const Transform& eye = scene.eye.place;
        const bool too_near = distance(flare.at, eye.translation) < 1;
        const Vec3 at = too_near ? eye.translation + engine::rotate(eye.rotation, {0, 1.2f, 2.5f}) : flare.at;
        if (auto place = view.write<Transform>(pool.flares[i])) place->set({.translation = at});
        if (auto lamp = view.write<scene::Lamp>(pool.flares[i]))
            lamp->edit().light = {.colour = flare.colour, .lumens = flare.lumens, .range = flare.range, .radius = 1.2f};
    }
}

void draw(const View& view, const Scene& scene, Glows& glows, Pool& pool) {
    show_flares(view, scene, glows, pool);
    const float lines = static_cast<float>(view.get<scene::Canvas>()->height) * scene.quality.scale;
    const float pixel = 2 * std::tan(scene.eye.angle / 2) / std::max(lines, 1.0f);
    std::array<std::size_t, 2 * shape_count> used{};
    const std::size_t limit = scene.quality.full_effects ? most : most_basic;
    const std::size_t first = glows.all.size() > limit ? glows.all.size() - limit : 0;
    for (std::size_t i = first; i < glows.all.size(); ++i) {
        Glow glow = glows.all[i];
        const float away = distance(scene.eye.place.translation, glow.place.translation);
        if (glow.shape == Shape::spark) {  // one thinner than a pixel would break up into dots
            const float wide = std::max(glow.place.scale.x, 1.4f * pixel * away);
            glow.colour *= glow.place.scale.x / wide;
            glow.place.scale.x = wide;
        }
        if (glow.shape == Shape::spike || glow.shape == Shape::spark)
            glow.place = lengthwise(scene.eye.place, glow.place);
        if (glow.shape == Shape::hoop) thicken(glow, pixel * away);
        if (!glow.held && (glow.shape == Shape::ball || glow.shape == Shape::haze))
            glow.colour *= smooth((away - near_fade_end) / (near_fade_start - near_fade_end));
        if (glow.shape >= Shape::ball && glow.shape <= Shape::gloom)
            glow.place = facing(scene.eye.place, glow.place, glow.floor, scene.sim.arena->walls);
        const auto shape = static_cast<std::size_t>(glow.shape), row = glow.held ? shape_count + shape : shape;
        auto& entities = pool.entities[row];
        if (used[row] == entities.size()) {
            entities.push_back(spawn_glow(view, scene, pool, row, glow, scene::Visibility::inherited));
            ++used[row];
            continue;
        }
        const engine::Vec4 colour = engine::with_w(glow.colour, glow.opacity);
        const Entity entity = entities[used[row]++];
        if (auto place = view.write<Transform>(entity)) place->set(glow.place);
        if (auto drawn = view.write<scene::Drawn>(entity); drawn && (*drawn)->colour != colour)
            drawn->edit().colour = colour;
        if (auto visibility = view.write<scene::Visibility>(entity)) visibility->set(scene::Visibility::inherited);
    }
    if (used[static_cast<std::size_t>(Shape::mouth)] > 0)
        pool.look(Shape::mouth).material.edit().uv_transform = rotated_uv(0.7f * scene.frame.seconds());
    for (std::size_t row = 0; row < used.size(); ++row)
        for (std::size_t i = used[row]; i < pool.entities[row].size(); ++i)
            if (auto visibility = view.write<scene::Visibility>(pool.entities[row][i]))
                visibility->set(scene::Visibility::hidden);
}

}  // namespace

void draw_glows(const View& view, const Scene& scene) {
    Glows& glows = glows_of(view);
    if (auto pool = view.write<Pool>(scene.root)) {
        draw(view, scene, glows, pool->unmarked());
    } else {
        Pool made = make_pool(view, scene);
        for (std::size_t row = 0; row < made.entities.size(); ++row)  // so that pipelines exist before the first shot
            made.entities[row].push_back(spawn_glow(view, scene, made, row, {}, scene::Visibility::hidden));
        view.put(scene.root, std::move(made));
    }
    glows.all.clear();
    glows.flares.clear();
}

}  // namespace qv_show::effects
