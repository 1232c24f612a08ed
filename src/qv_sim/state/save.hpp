#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string>
#include <vector>

#include "qv_sim/sim/box.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

// A whole match as bytes, for the player of one fighter: what it may not know of others is left out.
std::vector<std::uint8_t> save_for(const Sim& sim, FighterId fighter);

// Bytes from outside, read but not yet believed.
struct SavedMatch;
std::expected<Box<SavedMatch>, std::string> read_match(std::span<const std::uint8_t> bytes);

// Takes a match up again. False, and nothing changed, when the saved one is not of this match.
bool restore(Sim& sim, const SavedMatch& saved);

}  // namespace qv_sim::state
