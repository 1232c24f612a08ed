#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <vector>

#include "qv_cube/move.hpp"
#include "qv_sim/mode/plan.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Why a fighter can't turn the Cube. The menu has a text for each.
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
    std::optional<mode::Plan> programme = {};  // for the rest of the match; none: later twists are only postponed
};

std::expected<TurnPlan, TurnRefusal> check_turn(const Sim& sim, FighterId fighter, qv_cube::Move move);
void carry_out_turn(Sim& sim, FighterId fighter, qv_cube::Move move, const TurnPlan& plan);

// For a client, which learns of a turn only once it has begun.
void adopt_turn(Sim& sim, FighterId fighter, qv_cube::Move move, Tick from);

// For the dialog in which a player chooses a turn: every turn of the Cube and its consequences.
enum class AfterTurn : std::uint8_t { new_solution, undone, unplanned };
struct TurnPreview {
    qv_cube::Move move;
    std::optional<TurnRefusal> refusal = {};
    AfterTurn after = AfterTurn::unplanned;
    Tick solved_now = 0, solved_after = 0;
    std::uint8_t turns_now = 0, turns_after = 0;  // of the plan that are still to come
};
std::vector<TurnPreview> preview_turns(const Sim& sim, FighterId fighter);

// Lets a film order a turn that the rules may forbid: one of the Cube's own, which begins with a warning, or one by a
// fighter's hands, which begins at once. An order before `earliest` is refused.
struct TooEarly {
    Tick earliest = 0;
};
std::expected<Twist, TooEarly> order_turn(Sim& sim, std::optional<FighterId> fighter, qv_cube::Move move, Tick at);

// Phase. A fighter's hands are free again when its turn is done or it is dead.
void end_player_turn(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game
