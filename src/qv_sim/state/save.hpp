#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string_view>
#include <vector>

#include "qv_base/bytes.hpp"
#include "qv_sim/sim/sim.hpp"

// Saves a match as bytes, and restores it from them.
namespace qv_sim::state {

std::vector<std::uint8_t> save(const Sim& sim);

// The same for the player of one fighter. What it may not know of the others is left out; `known` are those that it
// sees.
std::vector<std::uint8_t> save_for(const Sim& sim, FighterId fighter, const FighterSet& known);

// A match from outside, parsed but not yet checked.
struct SavedMatch {
    Sim sim;  // without what never changes
};
std::expected<SavedMatch, std::string_view> read_match(std::span<const std::uint8_t> bytes);

// The text for a fault in error messages.
std::string_view text_of(qv_base::ByteFault fault);

// Restores a saved match into one made from the same setup. Returns false, and changes nothing, when the saved one is
// of another match or could not be played.
bool restore(Sim& sim, SavedMatch saved);

}  // namespace qv_sim::state
