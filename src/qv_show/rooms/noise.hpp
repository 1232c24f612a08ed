#pragma once

#include <cstdint>

#include "engine/math.hpp"

// Noises that grounds are painted with. The first three repeat when u or v grows by 1, so that a picture tiles.
namespace qv_show::rooms {

using engine::Vec2;
using engine::Vec3;

// The random value of one cell in a grid of `across` × `across`, from 0 to 1.
float cell_value(int across, std::uint32_t seed, int column, int row);

// From 0 to 1: soft hills, `across` of them at first, then finer and finer ones.
float hills(int across, int octaves, std::uint32_t seed, Vec2 at);

// Cellular noise: the distances to the nearest and the second nearest pebble, in cells, and a random value of the
// nearest.
struct Pebble {
    float near = 0, next = 0, value = 0;
};
Pebble pebbles(int across, std::uint32_t seed, Vec2 at);

// Value noise from 0 to 1, anywhere in space.
float value_noise(Vec3 at, std::uint32_t seed);

}  // namespace qv_show::rooms
