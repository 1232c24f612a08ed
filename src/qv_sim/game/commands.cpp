#include "qv_sim/game/commands.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutor.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

// Only the first order of a tick can succeed, so who comes first rotates every tick.
void take_turn_orders(Sim& sim) {
    const auto count = sim.commands.size();
    for (std::size_t i = 0; i < count; ++i) {
        const auto fighter = FighterId((sim.tick + i) % count);
        const auto move = sim.commands[fighter].twist;
        if (!move) continue;
        if (const auto plan = check_turn(sim, fighter, *move)) carry_out_turn(sim, fighter, *move, *plan);
    }
}

void rotate_looks(Sim& sim, const TickContext& tick) {
    for (const FighterId fighter : tick.carried)
        sim.commands[fighter].look = geom::turned(qv_cube::quarter_turn(*tick.committed), sim.commands[fighter].look);
}

// Before the fight, players can only look round and choose an ability.
void rest(Command& command) { command = {.look = command.look, .ability = command.ability}; }

bool needs_hands(const config::Hands& hands, config::Ability ability) {
    switch (ability) {
        case config::Ability::Shield: return hands.shield;
        case config::Ability::Heal: return hands.heal;
        case config::Ability::Scan: return hands.scan;
        case config::Ability::Ammo: return hands.ammo;
        case config::Ability::Ascetic: return hands.ascetic;
        case config::Ability::Eraser: return hands.eraser;
        case config::Ability::WorldTwist: return hands.world_twist;
    }
    return true;
}

void drop_what_needs_hands(const config::Hands& hands, const Fighter& fighter, Command& command) {
    command.fire &= !hands.fire;
    command.strike &= !hands.strike;
    command.grenade &= !hands.grenade;
    command.reload &= !hands.reload;
    command.ultimate &= !hands.ultimate;
    if (hands.weapon) command.weapon = 0;
    if (fighter.ability && needs_hands(hands, *fighter.ability)) command.use_ability = false;
}

}  // namespace

void take_commands(Sim& sim, TickContext& tick) {
    if (!tick.is_replica()) take_turn_orders(sim);
    if (tick.committed) rotate_looks(sim, tick);
    if (mode::phase_at(sim.mode->plan, sim.tick) == MatchPhase::scramble)
        for (auto& command : sim.commands) rest(command);
    if (const auto& turn = sim.calendar->turn; turn && sim.tick >= turn->from)
        drop_what_needs_hands(sim.config->modes.player_turn.hands, sim.fighters[turn->fighter],
                              sim.commands[turn->fighter]);
    mode::write_scripted_commands(sim);
}

}  // namespace qv_sim::game
