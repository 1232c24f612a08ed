#pragma once

#include <cstdint>
#include <expected>
#include <optional>

#include "qv_cube/move.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/orders.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_sim::mode {

enum class Decision : std::uint8_t;
struct Mode;

using TurnAnswer = std::expected<game::TurnPlan, game::TurnRefusal>;

void set_up_default(Sim& sim);  // the name of the game mode, and a clock
std::optional<RespawnOrder> spawn_at_start(const Sim& sim, FighterId fighter, Room start);
TurnAnswer allow_no_turn(const Sim& sim, qv_cube::Move move, Tick at);
void respawn_later(Sim& sim, FighterId fighter);  // after the respawn time of a deathmatch
void respawn_in_empty_room(Sim& sim, FighterId fighter);
void end_by_time(Sim& sim);
void show_time_is_up(Sim& sim, const Results& results);

// What differs between game modes; the file of each (deathmatch.cpp, …) sets what it needs. By default, the Cube rests,
// the dead stay dead, and nobody wins.
struct Rules {
    // Before the match: how the Cube will turn.
    void (*plan)(const MatchSetup&, Mode&) = [](const MatchSetup&, Mode&) {};

    // After the fighters are placed. Those without a first spawn come in later.
    void (*set_up)(Sim&) = set_up_default;
    std::optional<RespawnOrder> (*first_spawn)(const Sim&, FighterId, Room start) = spawn_at_start;

    TurnAnswer (*allows_turn)(const Sim&, qv_cube::Move, Tick at) = allow_no_turn;
    // Schedules the return of a fighter that is to live again; `on_respawn` brings it back when it is due.
    // The killer is `no_fighter` if nobody gets the kill.
    void (*on_death)(Sim&, FighterId fighter, FighterId killer) = [](Sim&, FighterId, FighterId) {};
    void (*on_respawn)(Sim&, FighterId) = respawn_in_empty_room;
    void (*on_guardian_death)(Sim&) = [](Sim&) {};
    void (*on_time_limit)(Sim&) = end_by_time;

    // Decides from the current state alone whether the match is over, for replicas.
    void (*tally)(Sim&) = [](Sim&) {};
    void (*show_end)(Sim&, const Results&) = show_time_is_up;
};
const Rules& rules_of(const Sim& sim);

void on_turn(Sim& sim, FighterId fighter, const game::TurnPlan& plan);
void on_fall(Sim& sim, FighterId fighter);
void on_raise(Sim& sim, FighterId fighter);
void on_mark(Sim& sim, FighterId fighter, std::uint32_t mark);  // a fighter with a mark died
void on_timer(Sim& sim, std::uint32_t number);

// Only the first decision counts, and none in a film.
void decide(Sim& sim, Decision decision);

// Tells players what comes next.
void show_forecast(Sim& sim, const Ahead& ahead);

}  // namespace qv_sim::mode
