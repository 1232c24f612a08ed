#pragma once

#include "qv_sim/worldgen/draft.hpp"

// A kind of ground over a large share of the floor, with lanes through it that stay dry.
namespace qv_sim::worldgen {

// Lanes join all ends: the gates, the spawn point and both items. They are laid before any obstacle.
void lay_lanes(Draft& draft, const config::Field& field, Stream& stream);

void flood(Draft& draft, const config::Field& field, Stream& stream);

}  // namespace qv_sim::worldgen
