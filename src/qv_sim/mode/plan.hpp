#pragma once

#include <cstdint>
#include <vector>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/phase.hpp"

namespace qv_sim::config {
struct FlowConfig;
}

namespace qv_sim::mode {

// The programme of a match, drawn from its seed before it begins: the scramble, the turns that solve the Cube again,
// the rooms that go dark. When a player turns the Cube, the rest may be replanned.
struct Plan {
    std::vector<Twist> scramble;
    std::vector<Twist> solve;
    std::vector<Blackout> blackouts;

    Tick scramble_end = 0;  // the fight begins; nobody is hurt or wins before
    Tick solved_at = 0;
    Tick final_at = qv_base::never;   // one lit room is left
    Tick sudden_at = qv_base::never;  // health runs out everywhere
    Tick sudden_end = qv_base::never;
    qv_cube::Room final_room = 0;
    bool darkness = false;  // whether rooms go dark at all

    friend bool operator==(const Plan&, const Plan&) = default;
};

// Depends on its arguments only, so that a film knows a match's programme without the match.
Plan battle_royale_plan(const config::Config& config, int size, std::uint64_t seed);

constexpr MatchPhase phase_at(const Plan& plan, Tick tick) {
    if (tick < plan.scramble_end) return MatchPhase::scramble;
    if (!plan.darkness) return MatchPhase::fight;
    if (tick < plan.solved_at) return MatchPhase::solving;
    if (tick < plan.final_at) return MatchPhase::blackout;
    return tick < plan.sudden_at ? MatchPhase::final_room : MatchPhase::sudden_death;
}

// The time from one event of the Cube to the next.
Tick beat(const config::FlowConfig& flow, int size);

// One twist a beat.
std::vector<Twist> solve_twists(const config::FlowConfig& flow, const std::vector<qv_cube::Move>& moves, Tick from,
                                Tick beat);

// Works out the last phases from the blackouts.
void set_final_phases(Plan& plan, const config::Config& config);

}  // namespace qv_sim::mode
