#pragma once

#include <compare>
#include <vector>

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"
#include "qv_sim/sim/fighter.hpp"

// What looks like a fighter and is none: copies and agents of an ultimate, the statue that a spirit leaves, the second
// self of a Mycelian, and the image that stays behind of who jumps through the Quantum Field.
namespace qv_show::fighters {

enum class DoubleKind : std::uint8_t { copy, agent, statue, decoy, image };

struct Double {
    struct Key {
        DoubleKind kind{};
        std::uint32_t number = 0;

        friend auto operator<=>(const Key&, const Key&) = default;
    } key;
    Fighter as;  // it moves and holds its weapon like this one
    Body body;
    float opacity = 1;
};

// Those that the viewer of the picture may see.
std::vector<Double> doubles_of(const Scene& scene);

// All that are drawn, also those that come and go.
std::vector<Double> drawn_doubles(const engine::ecs::View& view, const Scene& scene);

// From 0 to 1: nothing is seen of a spirit that stands in its statue.
float out_of_statue(const engine::ecs::View& view, const Scene& scene, FighterId fighter);

void show_doubles(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters
