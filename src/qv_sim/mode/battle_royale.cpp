#include "qv_sim/mode/battle_royale.hpp"

#include <algorithm>
#include <string>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/results.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/replan.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::mode {

namespace {

std::string_view name_of(MatchPhase phase) {
    switch (phase) {
        case MatchPhase::scramble: return "Scramble";
        case MatchPhase::solving: return "Solving";
        case MatchPhase::fight: return "Fight";
        case MatchPhase::blackout: return "Blackout";
        case MatchPhase::final_room: return "Final room";
        case MatchPhase::sudden_death: return "Sudden death";
    }
    return {};
}

struct Stage {
    Tick from = 0;
    std::string_view name;
};

// On the larger Cubes rooms go dark before the Cube is solved.
std::vector<Stage> stages(const Plan& plan) {
    std::vector<Stage> stages;
    for (const Tick from : {Tick{0}, plan.scramble_end, plan.solved_at, plan.final_at, plan.sudden_at}) {
        const auto name = name_of(phase_at(plan, from));
        if (stages.empty() || stages.back().name != name) stages.push_back({from, name});
    }
    if (plan.darkness && !plan.blackouts.empty()) {
        const Tick first_dark = plan.blackouts.front().at;
        if (plan.scramble_end <= first_dark && first_dark < plan.solved_at)
            stages.push_back({first_dark, "Solving · rooms going dark"});
    }
    std::ranges::stable_sort(stages, {}, &Stage::from);
    return stages;
}

}  // namespace

void show_status_lines(Sim& sim) {
    game::show_text_line(sim, LineSlot::mode, sim.config->modes.battle_royale.name);
    game::show_line(
        sim,
        {.slot = LineSlot::standing, .text = "Alive: {} of {}", .numbers = {{LiveKind::alive}, {LiveKind::fighters}}});
    game::show_line(sim, {.slot = LineSlot::darkness,
                          .text = "You are in the dark\nyou lose health here — go to the light",
                          .audience = {.kind = AudienceKind::in_the_dark}});
    game::remove_line(sim, LineSlot::phase, std::nullopt);
    for (const auto& stage : stages(sim.mode->plan)) {
        const auto text = std::string(stage.name) + " · {}";
        game::show_line(sim,
                        {.slot = LineSlot::phase, .text = text, .numbers = {{LiveKind::time_run}}, .from = stage.from});
    }
}

void tell_partners_of_fall(Sim& sim, FighterId fighter) {
    const Tick end = sim.fighters[fighter].fall->term_end;
    for (const FighterId partner : game::allies_of(sim, fighter))
        if (sim.fighters[partner].is_standing() && end > sim.tick)
            game::say(sim, {.slot = LineSlot::alert,
                            .text = "Your partner is down — help: {}",
                            .numbers = {{LiveKind::time_left, 0, end}},
                            .until = end,
                            .audience = game::only(partner)});
}

void stop_calling_partners(Sim& sim, FighterId fighter) {
    for (const FighterId partner : game::allies_of(sim, fighter)) {
        const auto calls = [&](const Line& line) {
            return line.slot == LineSlot::alert && line.audience == game::only(partner);
        };
        if (std::ranges::any_of(sim.lines, calls)) game::withdraw(sim, LineSlot::alert, game::only(partner));
    }
}

namespace {

void set_up_battle_royale(Sim& sim) {
    const auto& plan = sim.mode->plan;
    sim.calendar->blackouts = plan.blackouts;
    game::set_timer(sim, time_limit_timer, std::max(plan.scramble_end, sim.tick + 1));
    show_status_lines(sim);
}

// Decides the match when at most one team is left.
void check_last_team(Sim& sim) {
    if (game::is_over(sim)) decide(sim, Decision::last_team);
}

}  // namespace

const Rules battle_royale_rules = {
    .plan =
        [](const MatchSetup& setup, Mode& mode) {
            mode.plan = battle_royale_plan(*setup.config, setup.size, setup.seed);
            mode.drive.lead = beat(setup.config->flow, setup.size);
        },
    .set_up = set_up_battle_royale,
    .allows_turn = [](const Sim& sim, qv_cube::Move move, Tick at) -> TurnAnswer {
        auto programme = plan_after_turn(sim, move, at);
        if (!programme) return std::unexpected(programme.error());
        return game::TurnPlan{std::move(*programme)};
    },
    .on_death =
        [](Sim& sim, FighterId fighter, FighterId) {
            stop_calling_partners(sim, fighter);
            check_last_team(sim);
        },
    .on_time_limit = check_last_team,
    .tally = check_last_team,
    .show_end = [](Sim&, const Results&) {},
};

}  // namespace qv_sim::mode
