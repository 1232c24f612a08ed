#pragma once

#include <vector>

#include "qv_sim/worldgen/draft.hpp"

namespace qv_sim::worldgen {

// Lays the pieces of a template: the places of the items, then the lanes of a field, then the rest in the order of the
// list. Pieces that are not `enabled` draw nothing. False when an item found no place.
bool run_pieces(Draft& draft, const std::vector<config::Piece>& pieces, const std::vector<bool>& enabled,
                float least_from_spawn, Stream& stream);

// Puts one obstacle somewhere in an area, at least `gap` from all others, or leaves it out.
void scatter_one(Draft& draft, const config::ItemTemplate& kind, const config::Area& area, float gap, int most_tries,
                 Stream& stream);

}  // namespace qv_sim::worldgen
