#pragma once

#include <compare>
#include <vector>

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"
#include "qv_sim/sim/fighter.hpp"

// What looks like a fighter but isn't one: copies and agents of an ultimate, the statue that a spirit leaves, the decoy
// of a Mycelian, and the image that a jump through the Quantum Field leaves behind.
namespace qv_show::fighters {

enum class DoubleKind : std::uint8_t { copy, agent, statue, decoy, image };

struct BodyDouble {
    struct Key {
        DoubleKind kind{};
        std::uint32_t number = 0;

        friend auto operator<=>(const Key&, const Key&) = default;
    } key;
    Fighter as;  // whose movement and weapon it shows
    Body body;
    float opacity = 1;
};

// Those that the viewed fighter may see.
std::vector<BodyDouble> doubles_of(const Scene& scene);

// All that are drawn, including those that are fading in or out.
std::vector<BodyDouble> drawn_doubles(const engine::ecs::View& view, const Scene& scene);

// How visible a spirit is: from 0, inside its statue, to 1.
float spirit_opacity(const engine::ecs::View& view, const Scene& scene, FighterId fighter);

void show_doubles(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters
