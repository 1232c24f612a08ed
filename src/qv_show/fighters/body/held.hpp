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

// Each blade shines in one of these, by match and fighter.
inline constexpr std::array<Vec3, 5> saber_lights{{
    {0.996f, 2.4f, 0.96f},
    {0.888f, 1.41f, 2.4f},
    {2.4f, 0.762f, 0.726f},
    {1.716f, 0.888f, 2.4f},
    {2.4f, 2.004f, 0.816f},
}};
std::size_t saber_light(const Scene& scene, FighterId fighter);

std::string item_model_of(qv_sim::config::Weapon weapon);

// What a fighter has in its right hand: a weapon, a grenade or nothing. Swords are blades of light.
struct Held {
    engine::ecs::Entity item;  // below the socket of the hand
    std::optional<kits::Item> thing;
    float down = 0;     // how far the hands are down, while they change what they hold
    float grenade = 0;  // how far they are from a weapon to a grenade
    float away = 0;     // how far it is put away for something else that they hold
    bool lost = false;  // by who has fallen
    engine::ecs::Entity blade, tip;
    std::vector<engine::ecs::Entity> parts;  // that are drawn, as soon as they are there
    engine::Vec4 colour{1, 1, 1, 1};
    std::optional<float> loaded;   // the share of a reload that is done
    engine::ecs::Entity magazine;  // the part of a weapon that goes with the left hand then
    Vec3 magazine_end;             // where the hand takes it
};
// Until the old thing is down, who changes it is shown as if it still were the one in hand.
void put_down_first(const Scene& scene, Held& held, Fighter& as);
// Who falls loses it, but not in one moment.
bool is_let_go(const Fighter& fighter, const Held& held);
void hold(const engine::ecs::View& view, const Scene& scene, const Fighter& fighter, engine::ecs::Entity hand,
          Held& held, bool empty = false);

// The size of a grenade there: one that lies about is seen from afar, and fingers would drown in it.
inline constexpr float grenade_in_hand = 0.55f;

// Where the middle of a left fist is, from its wrist.
inline constexpr Vec3 left_fist{-0.02f, -0.078f, 0};

// The place of a node in the model that it belongs to, as it is posed now.
engine::Affine place_in(const engine::ecs::View& view, engine::ecs::Entity node, engine::ecs::Entity model);

// After the clips have posed who holds it: the old magazine leaves with the left hand, and a new one comes in it.
void carry_magazine(const engine::ecs::View& view, const Held& held, engine::ecs::Entity model,
                    engine::ecs::Entity right_socket, engine::ecs::Entity left_hand);

// One sees through oneself in hiding. Nobody else sees a shadow then, so there is none.
inline bool casts_shadow(float opacity) { return opacity > 0.7f; }

// It fades with who holds it.
void paint(const engine::ecs::View& view, Held& held, engine::Vec4 colour);

// Where it ends, as it was in the last picture: the muzzle, the tip of the blade, the grenade itself.
struct HandPoint {
    Vec3 at, ahead, up;
};
std::optional<HandPoint> end_of(const engine::ecs::View& view, const Held& held);

// Beside the root of a battle: of every fighter that is seen, their right hands, those of the
// guardians, and those of them that fall.
struct HandPoints {
    std::vector<std::optional<HandPoint>> all;
    std::vector<engine::ecs::Entity> hands;
    FighterId with_cube = no_fighter;  // holds up the Cube instead of a weapon
    std::vector<std::pair<GuardianId, Vec3>> guardians;
    struct Fallen {
        GuardianId number;
        Tick died;
        Body body;
    };
    std::vector<Fallen> fallen;  // guardians whose bodies are still seen
};

bool holds_cube(const engine::ecs::View& view, const Scene& scene, FighterId fighter);

}  // namespace qv_show::fighters
