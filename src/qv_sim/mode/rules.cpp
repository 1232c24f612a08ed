#include "qv_sim/mode/rules.hpp"

#include <algorithm>

#include "qv_cube/lit_rooms.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/mode/battle_royale.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/programme.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::mode {

const Rules& rules_of(const Sim& sim) { return *traits_of(sim.mode->kind).rules; }

const Rules default_rules;

const Rules backdrop_rules = {
    .plan =
        [](const MatchSetup& setup, Mode& mode) {
            // The Cube behind the menu turns for as long as anybody looks.
            if (setup.mode == config::GameMode::MenuBackdrop)
                turn_at_random(mode, menu_start_time, 1, {250}, longest_match);
        },
    .show_end = [](Sim&, const Results&) {},
};

void set_up_default(Sim& sim) {
    game::set_timer(sim, time_limit_timer, std::max(longest_match, sim.tick + 1));
    game::show_text_line(sim, LineSlot::mode, sim.config->modes.name(sim.mode->kind));
    game::show_line(sim, {.slot = LineSlot::phase, .text = "Fight · {}", .numbers = {{LiveKind::time_run}}});
}

std::optional<RespawnOrder> spawn_at_start(const Sim&, FighterId fighter, Room start) {
    return RespawnOrder{.fighter = fighter, .room = start};
}

TurnAnswer allow_no_turn(const Sim&, qv_cube::Move, Tick) { return std::unexpected(game::TurnRefusal::not_here); }

void end_by_time(Sim& sim) { decide(sim, Decision::time); }

void respawn_later(Sim& sim, FighterId fighter) {
    game::schedule_respawn(sim, fighter, qv_base::add_ticks(sim.tick, sim.config->modes.deathmatch.respawn));
}

void respawn_in_empty_room(Sim& sim, FighterId number) {
    auto empty = qv_cube::all_rooms(sim.cube.size);
    for (const auto& fighter : sim.fighters)
        if (fighter.is_alive()) empty.remove(fighter.room);
    for (const auto& order : sim.respawns) empty.remove(order.room);
    if (empty.empty()) empty = qv_cube::all_rooms(sim.cube.size);

    constexpr std::uint64_t domain = 8;
    auto stream = rng::Stream::keyed(sim.seed, domain, std::uint64_t{sim.tick} * 256 + number);
    const auto drawn = stream.below(static_cast<std::uint32_t>(empty.size()));
    sim.respawns.push_back({.fighter = number, .room = *std::next(empty.begin(), drawn)});
}

void show_time_is_up(Sim& sim, const Results&) {
    const bool complete = sim.mode->lessons && sim.mode->lessons->chapter_done;
    game::show_line(sim, {.slot = LineSlot::end, .text = complete ? "Chapter complete" : "Time is up"});
}

void on_turn(Sim& sim, FighterId, const game::TurnPlan& plan) {
    if (plan.programme) show_status_lines(sim);
}

void on_fall(Sim& sim, FighterId fighter) { tell_partners_of_fall(sim, fighter); }
void on_raise(Sim& sim, FighterId fighter) { stop_calling_partners(sim, fighter); }

void on_mark(Sim& sim, FighterId, std::uint32_t mark) {
    if (sim.mode->lessons) sim.mode->lessons->killed.push_back(mark);
}

void on_timer(Sim& sim, std::uint32_t number) {
    if (number == lesson_timer && sim.mode->lessons) return advance_lesson(sim);
    if (number == time_limit_timer) rules_of(sim).on_time_limit(sim);
}

void decide(Sim& sim, Decision decision) {
    if (!sim.undecided && !sim.staged && !sim.mode->decision) sim.mode->decision = decision;
}

}  // namespace qv_sim::mode
