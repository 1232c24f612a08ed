#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <utility>
#include <vector>

#include "qv_match/errors.hpp"
#include "qv_match/spec.hpp"
#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/setup.hpp"

// Which fighter each seat plays. The server, every client and a replay seat the same spec alike.
namespace qv_match {

using qv_sim::sim::FighterId;
using qv_sim::sim::MatchSetup;

// What the match is made from, except for its teams.
MatchSetup setup_of(const MatchSpec& spec, const RuleSet& rules, const MatchSetup& more);

// The races of the fighters, in their order.
std::vector<Race> fighter_races(const MatchSpec& spec, const RuleSet& rules, std::uint16_t chapter = 0);

// The fighter of each seat. Seats that ask for a race and a team get them before the others are drawn.
std::expected<std::vector<FighterId>, HostError> seat_fighters(const MatchSpec& spec, const MatchSetup& setup);
std::expected<std::vector<FighterId>, HostError> seat_fighters(std::uint64_t seed, std::span<const Seat> seats,
                                                               std::span<const Race> fighters,
                                                               std::span<const Race> offered);

// Pairs up the fighters that no bot plays, in the order of their seats.
std::vector<std::pair<FighterId, FighterId>> pair_players(std::span<const Seat> seats,
                                                          std::span<const FighterId> fighters);

}  // namespace qv_match
