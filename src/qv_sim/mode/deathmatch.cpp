#include <algorithm>
#include <fmt/format.h>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/programme.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

// Everybody against everybody, and the dead come back.
namespace qv_sim::mode {

namespace {

const config::DeathmatchConfig& deathmatch_config(const Sim& sim) { return sim.config->modes.deathmatch; }

void show_score_lines(Sim& sim) {
    const auto& deathmatch = deathmatch_config(sim);
    const auto title = fmt::format("{} · first to {} kills", sim.config->modes.name(sim.mode->kind), deathmatch.kills);
    game::show_line(sim, {.slot = LineSlot::mode, .text = title});
    const auto score = fmt::format("Kills {{}} / {} · Leader {{}}", deathmatch.kills);
    game::show_line(
        sim, {.slot = LineSlot::standing, .text = score, .numbers = {{LiveKind::own_kills}, {LiveKind::most_kills}}});

    const Tick fight = sim.mode->plan.scramble_end;
    if (sim.tick < fight)
        game::show_line(sim, {.slot = LineSlot::phase,
                              .text = "Scramble · {} left",
                              .numbers = {{LiveKind::time_left, 0, fight}},
                              .until = fight});
    if (fight < qv_base::never)
        game::show_line(sim, {.slot = LineSlot::phase,
                              .text = "Fight · {} left",
                              .numbers = {{LiveKind::time_left, 0, deathmatch.time_limit}},
                              .from = std::max(sim.tick, fight)});
    game::show_line(sim, {.slot = LineSlot::own_return,
                          .text = "Dead · back in {}",
                          .numbers = {{LiveKind::own_return, 0, deathmatch.respawn}},
                          .audience = {.kind = AudienceKind::out_of_play}});
}

void set_up_deathmatch(Sim& sim) {
    game::set_timer(sim, time_limit_timer, std::max(deathmatch_config(sim).time_limit.count, sim.tick + 1));
    show_score_lines(sim);
}

void check_score(Sim& sim) {
    const auto has_won = [&](const Fighter& fighter) { return fighter.kills >= deathmatch_config(sim).kills; };
    if (std::ranges::any_of(sim.fighters, has_won)) decide(sim, Decision::deathmatch);
}

void show_winner(Sim& sim, const Results& results) {
    const auto kills = results.rows.empty() ? 0 : results.rows.front().kills;
    const bool in_time = kills >= deathmatch_config(sim).kills;
    if (!results.winner) {
        game::show_line(sim, {.slot = LineSlot::end,
                              .text = in_time ? "First place is shared" : "Time is up · first place is shared"});
        return;
    }
    const FighterId winner = *results.winner;
    const auto others =
        fmt::format(fmt::runtime(in_time ? "{{}} made {} kills" : "Time is up · {{}} leads with {} kills"), kills);
    const auto own =
        fmt::format(fmt::runtime(in_time ? "You made {} kills" : "Time is up · you lead with {} kills"), kills);
    game::show_line(sim, {.slot = LineSlot::end,
                          .text = others,
                          .numbers = {{LiveKind::name, winner.value}},
                          .audience = game::everyone_but(sim, winner)});
    game::show_line(sim, {.slot = LineSlot::end, .text = own, .audience = game::only(winner)});
}

}  // namespace

const Rules deathmatch_rules = {
    .plan =
        [](const MatchSetup& setup, Mode& mode) {
            const auto& deathmatch = setup.config->modes.deathmatch;
            turn_at_random(mode, deathmatch.start_time, deathmatch.start_twists, deathmatch.repeat,
                           deathmatch.time_limit);
        },
    .set_up = set_up_deathmatch,
    .allows_turn = [](const Sim& sim, qv_cube::Move, Tick at) -> TurnAnswer {
        if (at < sim.mode->plan.scramble_end || sim.calendar->warned_at(at))
            return std::unexpected(game::TurnRefusal::phase);
        return game::TurnPlan{};
    },
    .on_death =
        [](Sim& sim, FighterId fighter, FighterId) {
            respawn_later(sim, fighter);
            check_score(sim);
        },
    .on_time_limit = [](Sim& sim) { decide(sim, Decision::deathmatch); },
    .tally = check_score,
    .show_end = show_winner,
};

}  // namespace qv_sim::mode
