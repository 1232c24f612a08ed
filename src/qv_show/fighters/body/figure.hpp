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

// One body with what it wears and holds: that of a fighter, or of what is taken for one.
namespace qv_show::fighters {

// Metres of whoever stands there that are under water.
float depth_of(const Scene& scene, const Fighter& fighter);

// Metres from where on the simpler body does: sooner where a processor draws.
inline float far_away(const Quality& quality) { return quality.baked_light ? 12 : 20; }

struct Figure {
    FighterId fighter = no_fighter;  // whose look it wears
    bool stone = false;              // all grey
    Gait gait;
    Vec3 facing;                          // in the last frame
    float turned = 0;                     // radians from there, to a mate who helps it up
    engine::ecs::Entity model;            // the one that is shown: itself, or what stands in for it
    bool dressed = false, plain = false;  // plain: a capsule
    Vec3 tint{1, 1, 1};                   // of what stands in
    engine::ecs::Entity hand, left_hand, spine, chest, neck;
    std::array<engine::ecs::Entity, 2> shoulders;
    Held held;
    Lean lean;                                                        // with head and arms
    float glow = 0;                                                   // of a body that is hot
    float deep = 0;                                                   // metres of it that are under water …
    std::vector<engine::asset::Handle<engine::scene::Material>> dry;  // … and what its parts wear out of it, and cool
    std::vector<engine::ecs::Entity> parts;                           // that are drawn …
    std::vector<engine::ecs::Entity> ring;                            // … and those of them that are a ring of light
    engine::Vec4 colour{1, 1, 1, 1};
};

// What it plays at one moment.
struct Role {
    const Fighter& fighter;  // as whom it moves, and what it holds
    const Body& body;
    float opacity = 1;
    float shine = 0;  // after a hit …
    Lean thrown{};    // … which throws it
    float heat = 0;
    bool still = false;  // it does not even breathe
    bool empty = false;  // its hands hold nothing that it fights with
};

// Light runs along the outline of what is drawn with this material, and `rim` besides. All copies of a model share it.
void light_outline(engine::asset::Handle<engine::scene::Material> material, Vec3 rim = {});

// The model looks along +z.
engine::Quat standing(Vec3 up, Vec3 facing);

// Whether all of it is there.
bool play(const engine::ecs::View& view, const Scene& scene, engine::ecs::Entity entity, Figure& figure,
          const Role& role);

}  // namespace qv_show::fighters
