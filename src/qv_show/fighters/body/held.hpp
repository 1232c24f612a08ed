#pragma once

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/ecs/view.hpp"
#include "qv_show/kits/item_model.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// The colours of blades; match and fighter decide which.
inline constexpr std::array<Vec3, 5> saber_colours{{
    {0.996f, 2.4f, 0.96f},
    {0.888f, 1.41f, 2.4f},
    {2.4f, 0.762f, 0.726f},
    {1.716f, 0.888f, 2.4f},
    {2.4f, 2.004f, 0.816f},
}};
std::size_t saber_colour_index(const Scene& scene, FighterId fighter);

std::string item_model_path(qv_sim::config::Weapon weapon);

// What a fighter has in its right hand: a weapon, a grenade or nothing. Swords are blades of light.
struct Held {
    engine::ecs::Entity item;  // a child of the hand's socket
    std::optional<kits::Item> thing;
    float down = 0;     // how far the hands are lowered while they change what they hold
    float grenade = 0;  // how far the change from a weapon to a grenade is
    float away = 0;     // how far it is put away for something else that they hold
    bool lost = false;  // by a fallen fighter
    engine::ecs::Entity blade, tip;
    std::vector<engine::ecs::Entity> parts;  // that are drawn, as soon as they are there
    engine::Vec4 colour{1, 1, 1, 1};
    std::optional<float> loaded;   // the share of a reload that is done
    engine::ecs::Entity magazine;  // the part of a weapon that the left hand moves during a reload
    Vec3 magazine_end;             // where the hand takes it
};
// A fighter who changes weapons is shown with the old one in hand until it has been lowered.
void lower_old_weapon(const Scene& scene, Held& held, Fighter& as);
// Whether a falling fighter still has to let go of it: he doesn't lose it at once.
bool is_letting_go(const Fighter& fighter, const Held& held);
void hold(const engine::ecs::View& view, const Scene& scene, const Fighter& fighter, engine::ecs::Entity hand,
          Held& held, bool empty = false);

// The scale of a grenade in the hand. Its model is too large for a hand, so that grenades on the floor are seen from
// afar.
inline constexpr float held_grenade_scale = 0.55f;

// The middle of a left fist, relative to its wrist.
inline constexpr Vec3 left_fist{-0.02f, -0.078f, 0};

// The transform of a node relative to its model, as currently posed.
engine::Affine place_in(const engine::ecs::View& view, engine::ecs::Entity node, engine::ecs::Entity model);

// Runs after the clips have posed the fighter: the left hand takes the old magazine away and brings a new one.
void carry_magazine(const engine::ecs::View& view, const Held& held, engine::ecs::Entity model,
                    engine::ecs::Entity right_socket, engine::ecs::Entity left_hand);

// In hiding, a fighter looks transparent to himself. He has no shadow then, since nobody else would see one.
inline bool casts_shadow(float opacity) { return opacity > 0.7f; }

// Tints what is held, and fades it with its holder.
void paint(const engine::ecs::View& view, Held& held, engine::Vec4 colour);

// The end of what is held, in the last frame: the muzzle, the tip of the blade, the grenade itself.
struct HandPoint {
    Vec3 at, ahead, up;
};
std::optional<HandPoint> tip_of(const engine::ecs::View& view, const Held& held);

// A component of the root of a battle: the tips of what visible fighters hold, their right hands, and those of
// guardians.
struct HandPoints {
    std::vector<std::optional<HandPoint>> all;
    std::vector<engine::ecs::Entity> hands;
    FighterId cube_holder = no_fighter;  // he holds up the Cube instead of a weapon
    std::vector<std::pair<GuardianId, Vec3>> guardians;
    struct Fallen {
        GuardianId number;
        Tick died;
        Body body;
    };
    std::vector<Fallen> fallen;  // dead guardians that are still visible
};

bool holds_cube(const engine::ecs::View& view, const Scene& scene, FighterId fighter);

}  // namespace qv_show::fighters
