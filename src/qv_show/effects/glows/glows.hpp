#pragma once

#include <vector>

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// Everything that shines for a moment, as a list of shapes, most of them blended additively. The views of a battle add
// theirs in every frame: `glows_of(view).ball(…)`. The entities that draw them are pooled.
namespace qv_show::effects {

inline constexpr std::size_t arc_steps = 10, edge_steps = 10, hoop_steps = 6;

enum class Shape : std::uint8_t {
    bar,
    spike,  // pointed, thickest near its foot; it fades towards its tip and to its sides
    spark,  // a slim one: hot at its head, red and dark towards its tail
    ring,
    ball,                      // always turned to the eye, like the next three
    haze,                      // soft all round
    dust,                      // the same, but no light: it hides what lies behind it
    gloom,                     // the same with an edge: a translucent ball
    pane,                      // of honeycomb
    column,                    // of honeycomb, a metre in radius and height, brighter at both ends
    rims,                      // of the column
    shadow,                    // a bar that swallows the light behind it
    scar,                      // no light but a dark stain
    mouth,                     // of a wormhole: dark, and whirls
    arc,                       // of a blade through the air; a shape for each step of its growth
    edge = arc + arc_steps,    // of what the eraser has reached, likewise
    hoop = edge + edge_steps,  // a thin ring, and ever thicker ones: each is twice as thick as the last
};
inline constexpr std::size_t shape_count = static_cast<std::size_t>(Shape::hoop) + hoop_steps;

// The colour of the guardians' darkness: nearly black.
inline constexpr Vec3 darkness{0.02f, 0.012f, 0.04f};

struct Glow {
    Shape shape{};
    engine::Transform place;
    Vec3 colour;  // linear; above 1 it blooms
    float opacity = 1;
    bool held = false;  // in first person: it doesn't fade near the eye, as other light does
    Vec3 floor{};       // the way up, if a haze lies on a floor
};

// Lights up what stands around it.
struct Flare {
    Vec3 at, colour;
    float lumens = 0, range = 0;
};

struct Glows {
    std::vector<Glow> all;
    std::vector<Flare> flares;

    void hold(std::size_t first);  // marks this one and all later ones as held
    void ball(Vec3 at, float radius, Vec3 colour);
    void bar(Vec3 from, Vec3 to, float radius, Vec3 colour);
    void spike(Vec3 foot, Vec3 tip, float radius, Vec3 colour);
    void spark(Vec3 head, Vec3 tail, float radius, Vec3 colour);
    void ring(Vec3 at, Vec3 up, float radius, Vec3 colour);
    void hoop(Vec3 at, Vec3 up, float radius, Vec3 colour);
    void haze(Vec3 at, float radius, Vec3 colour, Vec3 floor = {});
    void dust(Vec3 at, float radius, Vec3 colour, float opacity);
    void gloom(Vec3 at, float radius, Vec3 colour, float opacity);
    void pane(Vec3 middle, Vec3 facing, Vec3 up, engine::Vec2 half, Vec3 colour);
    void mouth(Vec3 middle, Vec3 facing, Vec3 up, engine::Vec2 half);
    void column(Vec3 foot, Vec3 up, float radius, float height, Vec3 cells, Vec3 rims);
    void shadow(Vec3 from, Vec3 to, float radius, float opacity, Vec3 colour = darkness);
    // The path of a blade, `ticks` after the blow began. `place`: of the fighter.
    void arc(const engine::Transform& place, float ticks, Vec3 colour);
    void edge(Vec3 at, Vec3 up, float grown, float stretched);
    void scar(Vec3 at, Vec3 normal, float radius, float opacity);
};

Glows& glows_of(const engine::ecs::View& view);

// A spark that rises beside a body. `own`: in first person.
void glimmer(Glows& glows, Vec3 at, Vec3 up, bool own, Vec3 colour);

// Half the thickness that a thing needs to be visible from the eye; `least` is its real thickness.
float visible_radius(const Scene& scene, Vec3 point, float least);

// The colour of the light in a fighter's home biome.
Vec3 home_light(const Scene& scene, FighterId fighter);

}  // namespace qv_show::effects
