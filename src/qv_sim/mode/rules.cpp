#include "qv_sim/mode/rules.hpp"

#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/calendar.hpp"
#include "qv_sim/game/cube_drive.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/mode/battle_royale.hpp"
#include "qv_sim/mode/deathmatch.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/replan.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/mode/training.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::mode {

using config::GameMode;

namespace {

// The game types that nobody wins: they have a name and a clock.
void set_up_quiet(Sim& sim) {
    game::set_timer(sim, time_limit_timer, std::max(longest_match, sim.tick + 1));
    game::put_up_text(sim, LineSlot::mode, sim.config->modes.name(sim.mode->kind));
    game::put_up(sim, {.slot = LineSlot::phase, .text = "Fight · {}", .numbers = {{LiveKind::time_run}}});
}

}  // namespace

void set_up(Sim& sim) {
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale: return set_up_battle_royale(sim);
        case GameMode::Deathmatch: return set_up_deathmatch(sim);
        case GameMode::Single:
        case GameMode::Tutorial:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop:
        case GameMode::Training: break;
    }
    set_up_quiet(sim);
    if (sim.mode->kind == GameMode::Tutorial) set_up_tutorial(sim);
    if (sim.mode->kind == GameMode::Training) set_up_training(sim);
}

std::optional<RespawnOrder> first_stand(const Sim& sim, FighterId fighter, Room start) {
    if (sim.mode->kind == GameMode::Training) return training_stand(sim, fighter);
    if (sim.mode->kind != GameMode::Tutorial) return RespawnOrder{.fighter = fighter, .room = start};
    if (fighter == 0) return student_stand(sim);
    return std::nullopt;
}

std::expected<game::TurnPlan, game::TurnRefusal> allows_turn(const Sim& sim, qv_cube::Move move, Tick at) {
    using enum game::TurnRefusal;
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale: {
            auto programme = plan_after_turn(sim, move, at);
            if (!programme) return std::unexpected(programme.error());
            return game::TurnPlan{std::move(*programme)};
        }
        case GameMode::Deathmatch:
            if (at < sim.mode->plan.scramble_end || sim.calendar->warned_at(at)) return std::unexpected(phase);
            return game::TurnPlan{};
        case GameMode::Tutorial:
            if (!awaits_turn(sim)) return std::unexpected(not_here);
            if (!sim.mode->lessons->allow_abilities) return std::unexpected(no_ability);
            return game::TurnPlan{};
        case GameMode::Single:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop:
        case GameMode::Training: break;
    }
    return std::unexpected(not_here);
}

void on_turn(Sim& sim, FighterId, const game::TurnPlan& plan) {
    if (plan.programme) say_standing_lines(sim);
}

void on_fall(Sim& sim, FighterId fighter) { tell_partners_of_fall(sim, fighter); }
void on_raise(Sim& sim, FighterId fighter) { stop_calling_partners(sim, fighter); }

void on_death(Sim& sim, FighterId fighter, FighterId) {
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale: stop_calling_partners(sim, fighter); return count_teams(sim);
        case GameMode::Deathmatch: send_back_later(sim, fighter); return check_score(sim);
        case GameMode::Training: return on_training_death(sim, fighter);
        case GameMode::Tutorial:
            if (fighter == 0) send_back_later(sim, fighter);
            return;
        case GameMode::Single:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop: return;
    }
}

void on_mark(Sim& sim, FighterId, std::uint32_t mark) {
    if (sim.mode->lessons) sim.mode->lessons->killed.push_back(mark);
}

void on_guardian_death(Sim& sim, const Guardian&, const Cause&) {
    if (sim.mode->kind == GameMode::Training) on_training_guardian_death(sim);
}

void on_timer(Sim& sim, std::uint32_t number) {
    if (number == lesson_timer && sim.mode->lessons) return advance_lesson(sim);
    if (number != time_limit_timer) return;
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale: return count_teams(sim);
        case GameMode::Deathmatch: return decide(sim, Decision::deathmatch);
        case GameMode::Single:
        case GameMode::Tutorial:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop:
        case GameMode::Training: return decide(sim, Decision::time);
    }
}

void on_return(Sim& sim, FighterId fighter) {
    switch (sim.mode->kind) {
        case GameMode::Deathmatch: return send_to_empty_room(sim, fighter);
        case GameMode::Training: return bring_back_training(sim, fighter.value);
        case GameMode::Tutorial: return sim.respawns.push_back(student_stand(sim));
        case GameMode::BattleRoyale:
        case GameMode::Single:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop: return;
    }
}

void decide(Sim& sim, Decision decision) {
    if (!sim.undecided && !sim.staged && !sim.mode->decision) sim.mode->decision = decision;
}

void tally(Sim& sim) {
    if (sim.mode->kind == GameMode::BattleRoyale) count_teams(sim);
    if (sim.mode->kind == GameMode::Deathmatch) check_score(sim);
}

void say_end(Sim& sim, const Results& results) {
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop: return;
        case GameMode::Deathmatch: return say_winner(sim, results);
        case GameMode::Single:
        case GameMode::Tutorial:
        case GameMode::Training: break;
    }
    const bool complete = sim.mode->lessons && sim.mode->lessons->chapter_done;
    game::put_up(sim, {.slot = LineSlot::end, .text = complete ? "Chapter complete" : "Time is up"});
}

}  // namespace qv_sim::mode
