#include "qv_sim/mode/replan.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_cube/solver.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::mode {

using qv_cube::Move;

namespace {

constexpr std::uint64_t coins_domain = 14;

std::vector<Move> solve_anew(const Sim& sim, Move move) {
    auto cube = sim.cube;
    qv_cube::turn(cube, move);
    const auto solution = qv_cube::solve(cube);
    qv_base::invariant(solution.has_value(), "every Cube 2×2×2 is solved in 14 quarter turns");
    qv_cube::Stream coins{rng::Stream::keyed(sim.seed, coins_domain, sim.calendar->turns_made).next_u64()};
    return qv_cube::play_solver_moves(cube, *solution, coins);
}

std::vector<Move> take_back(Move move, std::span<const Twist> to_come) {
    std::vector<Move> moves{opposite(move)};
    for (const auto& twist : to_come) moves.push_back(twist.move);
    return moves;
}

// Maps ticks of the old programme, in old beats from `start`, to the new one, in new beats from `resumed`.
struct Retiming {
    std::int64_t start = 0, old_beat = 1;
    std::int64_t resumed = 0, new_beat = 1;
    std::int64_t more_turns = 0;

    std::int64_t old_ticks_to(Tick tick) const { return more_turns * old_beat + tick - start; }
    Tick operator()(Tick tick) const {
        return qv_base::saturate<Tick>(resumed + old_ticks_to(tick) * new_beat / old_beat);
    }
};

Tick shortest_beat(const config::Config& config, Tick usual) {
    const auto& flow = config.flow;
    return std::max({std::min(config.modes.player_turn.shortest_interval.count, usual),
                     flow.twist_warning + flow.twist_rotation, flow.blackout_flash_lead.count});
}

}  // namespace

std::expected<Plan, game::TurnRefusal> plan_after_turn(const Sim& sim, Move move, Tick from) {
    const auto& config = *sim.config;
    const auto& flow = config.flow;
    Plan plan = sim.mode->plan;
    if (from < plan.scramble_end) return std::unexpected(game::TurnRefusal::stasis);
    if (from >= plan.solved_at) return std::unexpected(game::TurnRefusal::phase);

    const auto next = std::ranges::find_if(plan.solve, [&](const Twist& twist) { return twist.commit > from; });
    if (next == plan.solve.end()) return std::unexpected(game::TurnRefusal::phase);
    const std::span to_come(next, plan.solve.end());
    const auto moves = sim.cube.size == 2 ? solve_anew(sim, move) : take_back(move, to_come);

    Retiming retimed{.start = next->announce, .old_beat = next->commit - next->announce};
    retimed.resumed = std::int64_t{from} + flow.twist_rotation;
    retimed.more_turns = std::ssize(moves) - std::ssize(to_come);
    const std::int64_t time_left = config.modes.player_turn.longest - retimed.resumed - flow.sudden_death_delay;
    const std::int64_t ticks_needed = retimed.old_ticks_to(plan.final_at);
    const Tick usual = beat(flow, sim.cube.size);
    retimed.new_beat = usual;
    if (ticks_needed > 0) retimed.new_beat = std::min(retimed.new_beat, time_left * retimed.old_beat / ticks_needed);
    if (retimed.new_beat < shortest_beat(config, usual)) return std::unexpected(game::TurnRefusal::too_long);

    const auto resumed = static_cast<Tick>(retimed.resumed);
    plan.solve = solve_twists(flow, moves, resumed, static_cast<Tick>(retimed.new_beat));
    plan.solved_at = plan.solve.empty() ? resumed : plan.solve.back().commit;
    for (auto& blackout : plan.blackouts) {
        if (blackout.at <= from) continue;
        blackout.at = retimed(blackout.at);
        blackout.flicker = blackout.at - flow.blackout_flash_lead;
        if (blackout.announce > from) blackout.announce = std::min(retimed(blackout.announce), blackout.flicker);
    }
    set_final_phases(plan, config);
    return plan;
}

}  // namespace qv_sim::mode
