#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/ecs/view.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/fighters/body/blows.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_show/scene.hpp"

// One body with what it wears and holds: that of a fighter, or of something that looks like one.
namespace qv_show::fighters {

// How many metres of the fighter are under water.
float metres_under_water(const Scene& scene, const Fighter& fighter);

// Metres from which on the simpler body is drawn: nearer where light is baked, for the sake of speed.
inline float lod_distance(const Quality& quality) { return quality.baked_light ? 12 : 20; }

struct Figure {
    FighterId fighter = no_fighter;  // whose look it wears
    bool stone = false;              // all grey
    Gait gait;
    Vec3 facing;                          // in the last frame
    float turned = 0;                     // radians from there towards a mate who helps it up
    engine::ecs::Entity model;            // the one that is shown: the entity itself or a stand-in
    bool dressed = false, plain = false;  // plain: a capsule
    Vec3 tint{1, 1, 1};                   // of a stand-in or an agent
    engine::ecs::Entity hand, left_hand, spine, chest, neck;
    std::array<engine::ecs::Entity, 2> shoulders;
    Held held;
    Lean lean;                                                        // including head and arms
    float glow = 0;                                                   // of a body that is hot
    float deep = 0;                                                   // metres of it that are under water …
    std::vector<engine::asset::Handle<engine::scene::Material>> dry;  // … and its parts' materials when dry and cool
    std::vector<engine::ecs::Entity> parts;                           // that are drawn …
    std::vector<engine::ecs::Entity> ring;                            // … and those of them that are a ring of light
    engine::Vec4 colour{1, 1, 1, 1};
};

// What it shows at one moment.
struct Role {
    const Fighter& fighter;  // whose movement and weapon it shows
    const Body& body;
    float opacity = 1;
    float shine = 0;  // after a hit …
    Lean thrown{};    // … which throws it
    float heat = 0;
    bool still = false;  // it does not even breathe
    bool empty = false;  // its hands hold no weapon
};

// Lights the outline of whatever has this material, with `rim` on top. All copies of a model share it.
void add_rim_light(engine::asset::Handle<engine::scene::Material> material, Vec3 rim = {});

// The model looks along +z.
engine::Quat upright_rotation(Vec3 up, Vec3 facing);

// Updates the figure. Returns whether its whole model is there.
bool play(const engine::ecs::View& view, const Scene& scene, engine::ecs::Entity entity, Figure& figure,
          const Role& role);

}  // namespace qv_show::fighters
