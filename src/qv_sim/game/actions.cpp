#include "qv_sim/game/actions.hpp"

#include "qv_sim/game/abilities.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

void act(Sim& sim, TickContext& tick, Fighter& fighter, const Command& command) {
    count_down(fighter);
    finish_reload(sim, fighter);
    advance_grenade_hand(sim, fighter);
    use_ability(sim, tick, fighter.number, command.use_ability);
    if (command.ultimate && !tick.is_replica()) start_ultimate(sim, fighter.number);
    draw_weapon(sim, fighter, command.weapon);
    use_grenade_hand(sim, fighter, command);
    start_reload(sim, fighter, command.reload);
}

}  // namespace

void run_actions(Sim& sim, TickContext& tick) {
    for (auto& fighter : sim.fighters) {
        const auto& command = sim.commands[fighter.number];
        if (!fighter.ability) fighter.ability = command.ability;
        if (!fighter.is_standing()) continue;
        if (tick.acts(fighter.number))
            act(sim, tick, fighter, command);
        else
            advance_grenade_hand(sim, fighter);
    }
}

}  // namespace qv_sim::game
