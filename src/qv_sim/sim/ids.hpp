#pragma once

#include <cstdint>

#include "qv_base/bits.hpp"
#include "qv_base/numbers.hpp"
#include "qv_base/vec.hpp"
#include "qv_cube/cube.hpp"

// What the things of a match are called by. Fighters and rooms are small numbers, so sets of them are bits.
namespace qv_sim::sim {

using qv_base::Tick;
using qv_base::Vec2;
using qv_base::Vec3;
using qv_cube::Room;
using qv_cube::RoomSet;

using FighterId = std::uint8_t;  // the place in Sim::fighters
inline constexpr FighterId no_fighter = 255;

using Team = std::uint8_t;
using GuardianId = std::uint16_t;
using ItemId = std::uint16_t;

using FighterSet = qv_base::BitSet<256>;

}  // namespace qv_sim::sim
