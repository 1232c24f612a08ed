#include "qv_sim/game/turns.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/game/cube_drive.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

using qv_cube::Move;

namespace {

bool has_layer(const Sim& sim, Move move) { return move.layer < sim.cube.size && move.axis < 3 && move.direction < 2; }

std::optional<TurnRefusal> refusal_of(const Sim& sim, const Fighter& fighter, Move move) {
    using enum TurnRefusal;
    if (sim.results) return ended;
    if (!has_layer(sim, move)) return no_layer;
    if (!fighter.played_by_person) return bot;
    if (fighter.ability != config::Ability::WorldTwist) return no_ability;
    if (!fighter.is_alive()) return dead;
    if (fighter.fall) return down;
    if (mode::phase_at(sim.mode->plan, sim.tick) == MatchPhase::scramble) return stasis;
    if (sim.calendar->turning_at(sim.tick)) return turning;
    if (fighter.hand.is_live()) return grenade;
    if (sim.tick < fighter.twist_ready_at) return resting;
    if (fighter.stamina < sim.numbers->stamina->turn_cost) return stamina;
    return std::nullopt;
}

// Replaces the rest of the programme. Twists that have not begun to turn are dropped.
void replace_programme(Sim& sim, const mode::Plan& programme, Tick from) {
    auto& calendar = *sim.calendar;
    std::erase_if(calendar.twists, [&](const Twist& twist) { return twist.seal > from; });
    calendar.blackouts = programme.blackouts;
    std::erase_if(calendar.blackouts, [&](const Blackout& blackout) { return blackout.at <= sim.tick; });
    sim.mode->plan = programme;
    sim.mode->drive.next = static_cast<std::uint32_t>(programme.scramble.size());
}

Twist begin_turn(Sim& sim, FighterId fighter, Move move, Tick from, const TurnPlan& plan) {
    const Tick rotation = sim.mode->drive.rotation;
    qv_base::invariant(from <= qv_base::never - rotation, "a twist commits within u32 ticks");
    const Twist twist{move, from, from, from, from + rotation};
    if (plan.programme) replace_programme(sim, *plan.programme, from);
    insert_twist(*sim.calendar, twist);
    sim.calendar->turn = PlayerTurn{fighter, move, from, twist.commit};
    ++sim.calendar->turns_made;
    sim.calendar->forecast.due = sim.tick;
    mode::on_turn(sim, fighter, plan);
    return twist;
}

std::uint8_t turns_to_come(const mode::Plan& plan, Tick now) {
    const auto to_come = std::ranges::count_if(plan.solve, [&](const Twist& twist) { return twist.commit > now; });
    return static_cast<std::uint8_t>(std::min<std::ptrdiff_t>(to_come, 255));
}

}  // namespace

std::expected<TurnPlan, TurnRefusal> check_turn(const Sim& sim, FighterId number, Move move) {
    if (const auto refusal = refusal_of(sim, sim.fighters[number], move)) return std::unexpected(*refusal);
    return mode::rules_of(sim).allows_turn(sim, move, sim.tick);
}

void carry_out_turn(Sim& sim, FighterId number, Move move, const TurnPlan& plan) {
    auto& fighter = sim.fighters[number];
    spend_stamina(sim, fighter, sim.numbers->stamina->turn_cost);
    fighter.twist_ready_at = qv_base::add_ticks(sim.tick, sim.config->modes.player_turn.rest);
    const auto twist = begin_turn(sim, number, move, sim.tick, plan);
    sim.events.push_back(PlayerTwist{number, move, twist.commit});
    sim.events.push_back(TwistAnnounced{move, twist.commit});
    sim.events.push_back(TwistTurning{move});
}

void adopt_turn(Sim& sim, FighterId fighter, Move move, Tick from) {
    if (fighter >= sim.fighters.size() || sim.results || !has_layer(sim, move)) return;
    begin_turn(sim, fighter, move, from, mode::rules_of(sim).allows_turn(sim, move, from).value_or(TurnPlan{}));
}

std::vector<TurnPreview> preview_turns(const Sim& sim, FighterId fighter) {
    const auto& plan = sim.mode->plan;
    std::vector<TurnPreview> previews;
    for (const Move move : qv_cube::geometry(sim.cube.size).moves) {
        TurnPreview preview{.move = move, .solved_now = plan.solved_at, .turns_now = turns_to_come(plan, sim.tick)};
        const auto verdict = check_turn(sim, fighter, move);
        if (!verdict) preview.refusal = verdict.error();
        if (verdict && verdict->programme) {
            preview.after = sim.cube.size == 2 ? AfterTurn::new_solution : AfterTurn::undone;
            preview.solved_after = verdict->programme->solved_at;
            preview.turns_after = turns_to_come(*verdict->programme, sim.tick);
        }
        previews.push_back(preview);
    }
    return previews;
}

std::expected<Twist, TooEarly> order_turn(Sim& sim, std::optional<FighterId> fighter, Move move, Tick at) {
    qv_base::invariant(has_layer(sim, move), "the Cube has the layer that is turned");
    if (at <= sim.tick) return std::unexpected(TooEarly{sim.tick + 1});
    if (!fighter) {
        if (at < sim.calendar->busy_until) return std::unexpected(TooEarly{sim.calendar->busy_until});
        return order_now(sim, move, at);
    }
    if (const auto* busy = sim.calendar->warned_at(at)) return std::unexpected(TooEarly{busy->commit});
    const auto plan = mode::rules_of(sim).allows_turn(sim, move, at).value_or(TurnPlan{});
    const auto twist = begin_turn(sim, *fighter, move, at, plan);
    sim.events.push_back(PlayerTwist{*fighter, move, twist.commit});
    return twist;
}

void end_player_turn(Sim& sim, TickContext&) {
    auto& turn = sim.calendar->turn;
    if (turn && (sim.tick >= turn->until || !sim.fighters[turn->fighter].is_alive())) turn.reset();
}

}  // namespace qv_sim::game
