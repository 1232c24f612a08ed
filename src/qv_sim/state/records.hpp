#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "qv_sim/sim/fwd.hpp"

// What the network says of fighters and guardians in every tick. Who reads bytes answers false when they make no sense,
// and has changed nothing.
namespace qv_sim::state {

using Bytes = std::span<const std::uint8_t>;

// All that a player knows of its own fighter.
std::vector<std::uint8_t> own_record(const Sim& sim, FighterId fighter);
bool apply_own_record(Sim& sim, FighterId fighter, Bytes record);

// What everybody sees of a fighter.
using PublicRecord = std::array<std::uint8_t, 29>;
PublicRecord public_record(const Sim& sim, FighterId fighter);
bool place_fighter(Sim& sim, FighterId fighter, Bytes record);

using GuardianRecord = std::array<std::uint8_t, 44>;
std::vector<GuardianRecord> guardian_records(const Sim& sim);
bool apply_guardian_record(Sim& sim, Bytes record);

}  // namespace qv_sim::state
