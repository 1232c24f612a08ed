#include "qv_show/effects/glows.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <optional>

#include "engine/scene/components.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/effects/eraser.hpp"
#include "qv_show/effects/light_shapes.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::arena::Walls;
namespace scene = engine::scene;

constexpr std::size_t most = 1600, most_basic = 700, most_flares = 4;

// The share of its radius that the light of a hoop reaches to either side.
constexpr float hoop_width(std::size_t step) { return 0.0125f * static_cast<float>(1u << step); }

struct Pool {
    std::array<Handle<engine::asset::Mesh>, shape_count> meshes;
    std::array<Handle<scene::Material>, shape_count> materials, held;
    std::array<std::vector<Entity>, 2 * shape_count> entities;  // at last those of what is held
    std::vector<Entity> flares;
};

Pool make_pool(const Scene& scene) {
    Pool pool;
    pool.meshes = {Handle(bar()),    Handle(streak()), Handle(spark()),       Handle(ring_wave(0.08f, 96)),
                   Handle(square()), Handle(square()), Handle(square()),      Handle(square()),
                   Handle(square()), Handle(column()), Handle(column_rims()), Handle(bar()),
                   Handle(square()), Handle(disc())};
    scene::Material bright = light_of({1, 1, 1});
    bright.cull = engine::gpu::Cull::back;
    scene::Material stain = light_of({}, Handle(splash()));
    stain.alpha_mode = engine::render::AlphaMode::blend;
    scene::Material cloud = light_of({1, 1, 1}, Handle(soft_cloud()));
    cloud.alpha_mode = engine::render::AlphaMode::blend;
    scene::Material ball = cloud;
    ball.base_image = Handle(seen_ball());
    scene::Material cells = light_of({1, 1, 1}, Handle(honeycomb()));
    cells.uv_transform = {{{4, 0, 0, 0}, {0, 4, 0, 0}}};
    scene::Material tall_cells = light_of({1, 1, 1}, cells.base_image);
    scene::Material dark = light_of({1, 1, 1});
    dark.alpha_mode = engine::render::AlphaMode::blend;
    scene::Material mouth = light_of({1, 1, 1}, Handle(whirl()));
    mouth.alpha_mode = engine::render::AlphaMode::blend;
    const Handle both_sides(fading(light_of({1, 1, 1})));
    pool.materials = {Handle(fading(bright)),
                      both_sides,
                      both_sides,
                      both_sides,
                      Handle(light_of({1, 1, 1}, ball.base_image)),
                      Handle(light_of({1, 1, 1}, Handle(soft_glow()))),
                      Handle(cloud),
                      Handle(ball),
                      Handle(fading(cells, left_of_barrier)),
                      Handle(fading(tall_cells)),
                      both_sides,
                      Handle(fading(dark)),
                      Handle(stain),
                      Handle(mouth)};
    for (std::size_t i = 0; i < arc_steps; ++i) {
        const std::size_t shape = static_cast<std::size_t>(Shape::arc) + i;
        pool.meshes[shape] = Handle(swept(i));
        pool.materials[shape] = both_sides;
    }
    pool.held = pool.materials;
    pool.held[static_cast<std::size_t>(Shape::bar)] = Handle(bright);
    pool.held[static_cast<std::size_t>(Shape::pane)] = Handle(cells);
    const Handle steady(light_of({1, 1, 1}));
    for (const Shape shape : {Shape::spike, Shape::spark, Shape::ring})
        pool.held[static_cast<std::size_t>(shape)] = steady;
    for (std::size_t i = 0; i < hoop_steps; ++i) {
        const std::size_t shape = static_cast<std::size_t>(Shape::hoop) + i;
        pool.meshes[shape] = Handle(hoop(hoop_width(i), i == 0 ? 128 : 64));
        pool.materials[shape] = both_sides;
        pool.held[shape] = steady;
    }
    const auto& eraser = scene.sim.config->fighter.eraser;
    const Handle stands(dark);
    for (std::size_t i = 0; i < edge_steps; ++i) {
        const std::size_t shape = static_cast<std::size_t>(Shape::edge) + i;
        const float grown = static_cast<float>(i) / static_cast<float>(edge_steps - 1);
        const float radius = eraser.radius_start + (eraser.radius_end - eraser.radius_start) * grown;
        const float high = std::min(2 * radius / std::max(eraser.radius_end, 0.1f), 1.0f);
        pool.meshes[shape] = Handle(eraser_edge(radius, 0.45f * high));
        pool.materials[shape] = stands;
    }
    return pool;
}

// Lays a ring, which lies flat across y, across `up`. What stands on it would hang below.
engine::Quat lying(Vec3 up) {
    const Vec3 aside = std::abs(up.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
    return engine::looking_at({}, up, aside).rotation * engine::about_axis({1, 0, 0}, engine::pi / 2);
}

// How much of a wall stands between two points: 1 for its whole thickness.
float walled_off(const Walls& walls, Vec3 from, Vec3 to) {
    const float away = distance(from, to);
    const Vec3 way = (to - from) * (1 / away);
    const auto& sight = met_by(qv_sim::arena::For::Sight);
    const auto near = cast_at_walls(walls, sight, from, way, away);
    if (!near) return 0;
    const auto far = cast_at_walls(walls, sight, to, way * -1.0f, away);
    const float between = away - near->distance - (far ? far->distance : 0);
    return std::clamp(between / (2 * qv_sim::arena::wall_half_thickness), 0.0f, 1.0f);
}

// A haze comes nearer and shrinks by as much, so that nothing that stands in it cuts it off, nor the floor below it.
// Behind a wall it goes back instead, or it would shine through.
Transform facing(const Transform& eye, Transform haze, Vec3 floor, const Walls& walls) {
    haze.rotation = eye.rotation;
    const Vec3 way = eye.translation - haze.translation;
    const float away = length(way), radius = haze.scale.x;
    if (away < 0.01f) return haze;
    constexpr float seen = 0.8f;  // of its radius
    const float high = std::max(dot(way, floor), 0.0f), low = seen * radius * length(cross(way, floor)) / away;
    const float over_floor = low > 0 ? std::min(low / (low + high), 0.6f) : 0;
    float share = std::max(std::min(seen * radius / away, 0.5f), over_floor);
    share -= (share + seen * radius / away) * walled_off(walls, eye.translation, haze.translation);
    return {haze.translation + way * share, haze.rotation, haze.scale * (1 - share)};
}

// A streak shows its broad side. One that flies off from the eye, or towards it, is still as long as wide.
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

}  // namespace

void Glows::hold(std::size_t first) {
    for (std::size_t i = first; i < all.size(); ++i) all[i].held = true;
}

void Glows::ball(Vec3 at, float radius, Vec3 colour) {
    all.push_back({Shape::ball, {at, {}, {radius, radius, radius}}, colour});
}

namespace {

std::optional<Transform> stretched(Vec3 from, Vec3 to, float radius) {
    const Vec3 way = to - from;
    const float half = length(way) / 2;
    if (!(half > 1e-4f)) return {};
    const Vec3 up = std::abs(way.y) < 1.8f * half ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
    Transform place = engine::looking_at((from + to) * 0.5f, to, up);
    place.scale = {radius, radius, half};
    return place;
}

}  // namespace

void Glows::bar(Vec3 from, Vec3 to, float radius, Vec3 colour) {
    if (const auto place = stretched(from, to, radius)) all.push_back({Shape::bar, *place, colour});
}

void Glows::shadow(Vec3 from, Vec3 to, float radius, float opacity, Vec3 colour) {
    if (const auto place = stretched(from, to, radius)) all.push_back({Shape::shadow, *place, colour, opacity});
}

void Glows::column(Vec3 foot, Vec3 up, float radius, float height, Vec3 cells, Vec3 rims) {
    const Transform place{foot, lying(up * -1.0f), {radius, height, radius}};
    all.push_back({Shape::column, place, cells});
    all.push_back({Shape::rims, place, rims});
}

namespace {

std::optional<Transform> drawn_out(Vec3 foot, Vec3 tip, float half_width) {
    const Vec3 way = tip - foot;
    const float whole = length(way);
    if (!(whole > 1e-4f)) return {};
    const Vec3 up = std::abs(way.y) < 0.9f * whole ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
    Transform place = engine::looking_at(foot, tip, up);
    place.scale = {half_width, 1, whole};
    return place;
}

}  // namespace

void Glows::spike(Vec3 foot, Vec3 tip, float radius, Vec3 colour) {
    if (const auto place = drawn_out(foot, tip, 1.2f * radius)) all.push_back({Shape::spike, *place, colour});
}

void Glows::spark(Vec3 head, Vec3 tail, float radius, Vec3 colour) {
    if (const auto place = drawn_out(head, tail, radius)) all.push_back({Shape::spark, *place, colour});
}

void Glows::ring(Vec3 at, Vec3 up, float radius, Vec3 colour) {
    all.push_back({Shape::ring, {at, lying(up), {radius, radius, radius}}, colour});
}

void Glows::hoop(Vec3 at, Vec3 up, float radius, Vec3 colour) {
    all.push_back({Shape::hoop, {at, lying(up), {radius, radius, radius}}, colour});
}

void Glows::haze(Vec3 at, float radius, Vec3 colour, Vec3 floor) {
    all.push_back(
        {.shape = Shape::haze, .place = {at, {}, {radius, radius, radius}}, .colour = colour, .floor = floor});
}

void Glows::dust(Vec3 at, float radius, Vec3 colour, float opacity) {
    all.push_back({Shape::dust, {at, {}, {radius, radius, radius}}, colour, opacity});
}

void Glows::gloom(Vec3 at, float radius, Vec3 colour, float opacity) {
    all.push_back({Shape::gloom, {at, {}, {radius, radius, radius}}, colour, opacity});
}

void Glows::pane(Vec3 middle, Vec3 facing, Vec3 up, engine::Vec2 half, Vec3 colour) {
    Transform place = engine::looking_at(middle, middle - facing, up);
    place.scale = {half.x, half.y, 1};
    all.push_back({Shape::pane, place, colour});
}

void Glows::mouth(Vec3 middle, Vec3 facing, Vec3 up, engine::Vec2 half) {
    Transform place = engine::looking_at(middle, middle - facing, up);
    place.scale = {half.x, half.y, 1};
    all.push_back({Shape::mouth, place, {2.2f, 2.2f, 2.2f}});
}

void Glows::arc(const Transform& place, float ticks, Vec3 colour) {
    const auto step = std::min(static_cast<std::size_t>(std::max(ticks, 0.0f)), arc_steps - 1);
    all.push_back({static_cast<Shape>(static_cast<std::size_t>(Shape::arc) + step), place, colour});
}

void Glows::edge(Vec3 at, Vec3 up, float grown, float stretched) {
    const float step = std::round(std::clamp(grown, 0.0f, 1.0f) * static_cast<float>(edge_steps - 1));
    all.push_back({static_cast<Shape>(static_cast<std::size_t>(Shape::edge) + static_cast<std::size_t>(step)),
                   {at, lying(up * -1.0f), {stretched, 1, stretched}},
                   {1, 1, 1}});
}

void Glows::scar(Vec3 at, Vec3 normal, float radius, float opacity) {
    const Vec3 aside = std::abs(normal.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
    engine::Transform place = engine::looking_at(at, at - normal, aside);
    place.scale = {radius, radius, radius};
    all.push_back({Shape::scar, place, {1, 1, 1}, opacity});
}

namespace {

Entity one_more(const View& view, const Scene& scene, const Pool& pool, std::size_t row, const Glow& glow,
                scene::Visibility visibility) {
    const std::size_t shape = row % shape_count;
    return view.spawn_child(scene.root, glow.place, visibility, CensusKind::pool,
                            scene::Drawn{.mesh = pool.meshes[shape],
                                         .material = (row == shape ? pool.materials : pool.held)[shape],
                                         .colour = engine::with_w(glow.colour, glow.opacity),
                                         .casts_shadow = false});
}

// Those that light up most of the picture. If shots took the place of one that lasts, the whole room would flicker.
void light_up(const View& view, const Scene& scene, Glows& glows, Pool& pool) {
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
        // From within one's own chest it would light little but one's hands: it shines over one's shoulder.
        const Transform& eye = scene.eye.place;
        const bool too_near = distance(flare.at, eye.translation) < 1;
        const Vec3 at = too_near ? eye.translation + engine::rotate(eye.rotation, {0, 1.2f, 2.5f}) : flare.at;
        if (auto place = view.write<Transform>(pool.flares[i])) place->set({.translation = at});
        if (auto lamp = view.write<scene::Lamp>(pool.flares[i]))
            lamp->edit().light = {.colour = flare.colour, .lumens = flare.lumens, .range = flare.range, .radius = 1.2f};
    }
}

// One thinner than a pixel or two would break up into dashes: it is thicker, and dimmer by as much. `pixel`: the metres
// that one covers where the hoop is.
void thicken(Glow& hoop, float pixel) {
    constexpr float least = 1.25f;  // pixels to either side
    const float radius = std::max(hoop.place.scale.x, 1e-3f);
    std::size_t step = radius < 1.2f ? 1 : 0;
    const float wanted = hoop_width(step), seen = std::max(least * pixel / radius, wanted);
    while (step + 1 < hoop_steps && hoop_width(step) < seen) ++step;
    hoop.colour *= wanted / std::max(hoop_width(step), seen);
    hoop.shape = static_cast<Shape>(static_cast<std::size_t>(Shape::hoop) + step);
}

void draw(const View& view, const Scene& scene, Glows& glows, Pool& pool) {
    light_up(view, scene, glows, pool);
    const float lines = static_cast<float>(view.get<scene::Canvas>()->height) * scene.quality.scale;
    const float pixel = 2 * std::tan(scene.eye.angle / 2) / std::max(lines, 1.0f);
    std::array<std::size_t, 2 * shape_count> used{};
    const std::size_t limit = scene.quality.full_effects ? most : most_basic;
    const std::size_t first = glows.all.size() > limit ? glows.all.size() - limit : 0;
    for (std::size_t i = first; i < glows.all.size(); ++i) {
        Glow glow = glows.all[i];
        const float away = distance(scene.eye.place.translation, glow.place.translation);
        if (glow.shape == Shape::spark) {  // one thinner than a pixel would fall into dots
            const float wide = std::max(glow.place.scale.x, 1.4f * pixel * away);
            glow.colour *= glow.place.scale.x / wide;
            glow.place.scale.x = wide;
        }
        if (glow.shape == Shape::spike || glow.shape == Shape::spark)
            glow.place = lengthwise(scene.eye.place, glow.place);
        if (glow.shape == Shape::hoop) thicken(glow, pixel * away);
        if (!glow.held && (glow.shape == Shape::ball || glow.shape == Shape::haze))
            glow.colour *= smooth((away - fades_to) / (fades_from - fades_to));
        if (glow.shape >= Shape::ball && glow.shape <= Shape::gloom)
            glow.place = facing(scene.eye.place, glow.place, glow.floor, scene.sim.arena->walls);
        const auto shape = static_cast<std::size_t>(glow.shape), row = glow.held ? shape_count + shape : shape;
        auto& entities = pool.entities[row];
        if (used[row] == entities.size()) {
            entities.push_back(one_more(view, scene, pool, row, glow, scene::Visibility::inherited));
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
    constexpr auto mouth = static_cast<std::size_t>(Shape::mouth);
    const float seconds = scene.frame.seconds();
    if (used[mouth] > 0) pool.materials[mouth].edit().uv_transform = whirled(0.7f * seconds);
    for (std::size_t row = 0; row < used.size(); ++row)
        for (std::size_t i = used[row]; i < pool.entities[row].size(); ++i)
            if (auto visibility = view.write<scene::Visibility>(pool.entities[row][i]))
                visibility->set(scene::Visibility::hidden);
}

}  // namespace

Glows& glows_of(const View& view) { return view.write<Glows>()->unmarked(); }

void draw_glows(const View& view, const Scene& scene) {
    Glows& glows = glows_of(view);
    if (auto pool = view.write<Pool>(scene.root)) {
        draw(view, scene, glows, pool->unmarked());
    } else {
        Pool made = make_pool(scene);
        for (std::size_t row = 0; row < made.entities.size(); ++row)  // so that the first shot, too, finds its pipeline
            made.entities[row].push_back(one_more(view, scene, made, row, {}, scene::Visibility::hidden));
        view.put(scene.root, std::move(made));
    }
    glows.all.clear();
    glows.flares.clear();
}

}  // namespace qv_show::effects
