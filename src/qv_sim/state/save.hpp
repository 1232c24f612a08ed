#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string_view>
#include <vector>

#include "qv_base/bytes.hpp"
#include "qv_sim/sim/sim.hpp"

// A match as bytes, and how it is taken up again from them.
namespace qv_sim::state {

std::vector<std::uint8_t> save(const Sim& sim);

// The same for the player of one fighter. What it may not know of the others is left out; `known` are those that it is
// shown.
std::vector<std::uint8_t> save_for(const Sim& sim, FighterId fighter, const FighterSet& known);

// Bytes from outside, read but not yet believed.
struct SavedMatch {
    Sim sim;  // without what never changes
};
std::expected<SavedMatch, std::string_view> read_match(std::span<const std::uint8_t> bytes);

// What was wrong with bytes from outside, as messages say it.
std::string_view text_of(qv_base::ByteFault fault);

// Takes a match up again, in a match made from the same setup. False, and nothing changed, when the saved one is not of
// this match or could not be played.
bool restore(Sim& sim, SavedMatch saved);

}  // namespace qv_sim::state
