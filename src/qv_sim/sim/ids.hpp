#pragma once

#include <cstdint>

#include "qv_base/bits.hpp"
#include "qv_base/id.hpp"
#include "qv_base/numbers.hpp"
#include "qv_base/vec.hpp"
#include "qv_cube/cube.hpp"

// The ids of things in a match. Fighters and rooms have small numbers, so sets of them are bit sets.
namespace qv_sim::sim {

using qv_base::Tick;
using qv_base::Vec2;
using qv_base::Vec3;
using qv_cube::Move;
using qv_cube::Room;
using qv_cube::RoomSet;

using FighterId = qv_base::Id<struct NumberedFighter, std::uint8_t>;  // the index in Sim::fighters
inline constexpr FighterId no_fighter = 255;

using Team = qv_base::Id<struct NumberedTeam, std::uint8_t>;
using GuardianId = qv_base::Id<struct NumberedGuardian, std::uint16_t>;
using ItemId = qv_base::Id<struct NumberedItem, std::uint16_t>;
using HelperId = qv_base::Id<struct NumberedHelper, std::uint8_t>;

using FighterSet = qv_base::BitSet<256, FighterId>;
using TeamSet = qv_base::BitSet<256, Team>;

}  // namespace qv_sim::sim
