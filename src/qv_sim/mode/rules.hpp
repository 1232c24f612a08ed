#pragma once

#include <cstdint>
#include <expected>
#include <optional>

#include "qv_cube/move.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/orders.hpp"

namespace qv_sim::mode {

enum class Decision : std::uint8_t;

// The rules that differ by game type. Each asks the type of the match and calls its own.
void set_up(Sim& sim);  // after the fighters are placed
std::optional<RespawnOrder> first_stand(const Sim& sim, FighterId fighter, Room start);  // none: it comes in later

std::expected<game::TurnPlan, game::TurnRefusal> allows_turn(const Sim& sim, qv_cube::Move move, Tick at);
void on_turn(Sim& sim, FighterId fighter, const game::TurnPlan& plan);

void on_fall(Sim& sim, FighterId fighter);
void on_raise(Sim& sim, FighterId fighter);
void on_death(Sim& sim, FighterId fighter, FighterId killer);   // no_fighter: nobody's kill
void on_mark(Sim& sim, FighterId fighter, std::uint32_t mark);  // a fighter with a mark died
void on_guardian_death(Sim& sim, const Guardian& guardian, const Cause& cause);
void on_timer(Sim& sim, std::uint32_t number);
void on_return(Sim& sim, FighterId fighter);

// Only the first decision counts, and none in a film.
void decide(Sim& sim, Decision decision);

// Decides from the present world alone whether the match is over: for restored matches and replicas.
void tally(Sim& sim);

// What the players read: what comes next, and how the match ended.
void say_ahead(Sim& sim, const Ahead& ahead);
void say_end(Sim& sim, const Results& results);

}  // namespace qv_sim::mode
