#include "qv_sim/mode/rules.hpp"

#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/calendar.hpp"
#include "qv_sim/game/cube_drive.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/mode/battle_royale.hpp"
#include "qv_sim/mode/deathmatch.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/timers.hpp"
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
        default: return set_up_quiet(sim);
    }
}

void take_up_again(Sim& sim) {
    if (sim.lines.empty()) set_up(sim);
    tally(sim);
}

void on_fall(Sim& sim, FighterId fighter) { tell_partners_of_fall(sim, fighter); }
void on_raise(Sim& sim, FighterId fighter) { stop_calling_partners(sim, fighter); }

void on_death(Sim& sim, FighterId fighter, FighterId) {
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale: stop_calling_partners(sim, fighter); return count_teams(sim);
        case GameMode::Deathmatch: send_back_later(sim, fighter); return check_score(sim);
        default: return;
    }
}

void on_mark(Sim&, FighterId, std::uint32_t) {}
void on_guardian_death(Sim&, const Guardian&, const Cause&) {}

void on_timer(Sim& sim, std::uint32_t number) {
    if (number != time_limit_timer) return;
    switch (sim.mode->kind) {
        case GameMode::BattleRoyale: return count_teams(sim);
        case GameMode::Deathmatch: return decide(sim, Decision::deathmatch);
        default: return decide(sim, Decision::time);
    }
}

void on_return(Sim& sim, FighterId fighter) {
    if (sim.mode->kind == GameMode::Deathmatch) send_to_empty_room(sim, fighter);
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
        default: return game::put_up(sim, {.slot = LineSlot::end, .text = "Time is up"});
    }
}

}  // namespace qv_sim::mode
