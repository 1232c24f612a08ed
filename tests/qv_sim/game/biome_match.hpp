#pragma once

#include <memory>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::sim {

// A small match whose rooms the test furnishes: `furnish` gets the layout of every room. Nobody bumps into the pieces.
template <class Furnish>
Sim biome_match(std::size_t fighters, config::Biome biome, config::Race race, Furnish furnish) {
    auto sim = small_match(fighters, biome, race);
    auto arena = std::make_shared<arena::Arena>(*sim.arena);
    for (auto& layout : arena->layouts) furnish(layout);
    sim.arena = std::move(arena);
    return sim;
}

// The same with one disc of a zone in the middle of every room.
inline Sim match_on(config::ZoneKind zone, std::size_t fighters, config::Biome biome, config::Race race) {
    return biome_match(fighters, biome, race, [zone](arena::Layout& layout) {
        layout.zones = {{zone, geom::Disc{{10, 10}, 2}}};
    });
}

}  // namespace qv_sim::sim
