#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <vector>

#include "qv_cube/move.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Why a fighter can't turn the Cube. The order is that of the checks; the first that fails is told.
enum class TurnRefusal : std::uint8_t {
    not_here,
    no_layer,
    bot,
    dead,
    down,
    stasis,
    turning,
    phase,
    too_long,
    grenade,
    ended,
    no_ability,
    resting,
    stamina,
};

// How a turn that is allowed changes what was planned.
struct TurnPlan {
    bool replaces = false;  // the rest of the programme gives way to `schedule`
    std::vector<Twist> schedule;
};

std::expected<TurnPlan, TurnRefusal> check_turn(const Sim& sim, FighterId fighter, qv_cube::Move move);
void carry_out_turn(Sim& sim, FighterId fighter, qv_cube::Move move, const TurnPlan& plan);

// For the dialog in which a player chooses: every turn of the Cube, and what would come of it.
struct TurnPreview {
    qv_cube::Move move;
    std::expected<TurnPlan, TurnRefusal> verdict;
    Tick solved_at = 0;
};
std::vector<TurnPreview> preview_turns(const Sim& sim, FighterId fighter);

// A film or the authority orders a turn without asking whether somebody may. An order before `earliest` is refused.
struct TooEarly {
    Tick earliest = 0;
};
std::expected<Twist, TooEarly> order_turn(Sim& sim, std::optional<FighterId> fighter, qv_cube::Move move, Tick at);

// Phase. A fighter's hands are free again when its turn is done or it is dead.
void end_player_turn(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game
