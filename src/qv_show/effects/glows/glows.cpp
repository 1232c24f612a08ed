#include "qv_show/effects/glows/glows.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "qv_show/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::ecs::View;

// Turns a ring that lies flat across y, so that it lies across `up`. Its y then points down.
engine::Quat lying(Vec3 up) {
    const Vec3 aside = std::abs(up.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
    return engine::looking_at({}, up, aside).rotation * engine::about_axis({1, 0, 0}, engine::pi / 2);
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

Glows& glows_of(const View& view) { return view.write<Glows>()->unmarked(); }

void glimmer(Glows& glows, Vec3 at, Vec3 up, bool own, Vec3 colour) {
    const float size = own ? 0.3f : 1;
    const std::size_t first = glows.all.size();
    glows.spike(at, at - up * (0.14f * size), 0.015f * size, colour);
    if (own) glows.hold(first);
}

float visible_radius(const Scene& scene, Vec3 point, float least) {
    constexpr float lines = 1080;  // of the picture
    const float pixel = 2 * std::tan(scene.eye.angle / 2) / lines;
    return std::max(distance(scene.eye.place.translation, point) * pixel * 2.5f, least) / 2;
}

Vec3 home_light(const Scene& scene, FighterId fighter) {
    return linear(look_of(scene.sim.config->races.race(scene.sim.fighters[fighter].race).home_biome).light);
}

}  // namespace qv_show::effects
