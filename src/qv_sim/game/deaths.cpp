#include "qv_sim/game/deaths.hpp"

#include <algorithm>
#include <limits>
#include <utility>

#include "qv_base/invariant.hpp"
#include "qv_sim/game/abilities.hpp"
#include "qv_sim/game/fallen.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

void count(std::uint16_t& counter) {
    if (counter < std::numeric_limits<std::uint16_t>::max()) ++counter;
}

// What the fighter was about to do, and what the ground did to it, ends with its life.
void clear_life(Sim& sim, Fighter& fighter) {
    fighter.end<Life, Deeds>();
    sim.biomes->garden[fighter.number] = {};
    sim.biomes->labyrinth[fighter.number] = {};
    end_doses(sim, fighter.number);
    sim.biomes->radiation.exposures[fighter.number] = {};
}

// The fallen wait for a standing partner. Without one, the whole team is out.
void finish_those_left(Sim& sim, Team team) {
    const auto of_team = [&](const Fighter& fighter) { return fighter.team == team && fighter.is_alive(); };
    const auto standing = [&](const Fighter& fighter) { return of_team(fighter) && !fighter.fall; };
    if (std::ranges::any_of(sim.fighters, of_team) && std::ranges::none_of(sim.fighters, standing))
        sim.drop_orders.push_back(TeamOut{team});
}

}  // namespace

FighterId credited_fighter(const Sim& sim, FighterId victim, const Cause& cause) {
    if (!cause.by_fighter() || cause.fighter == victim || are_allies(sim, victim, cause.fighter)) return no_fighter;
    return cause.fighter;
}

void stop_powers(Sim& sim, FighterId fighter) {
    interrupt_ability(sim, fighter, Interruption::out_of_play);
    end_ultimate(sim, fighter);
}

void kill(Sim& sim, FighterId number, const Blow& blow) {
    auto& fighter = sim.fighters[number];
    if (!fighter.in_play) return;
    const FighterId killer = credited_fighter(sim, number, blow.cause);
    fighter.health = 0;
    fighter.in_play = false;
    fighter.died_at = sim.tick;
    count(fighter.deaths);
    if (killer != no_fighter) {
        count(sim.fighters[killer].kills);
        charge_bar(sim, killer, BarGain::kill);
    }

    stop_powers(sim, number);
    for (auto& other : sim.fighters) other.held.found.remove(number);
    sim.events.push_back(Died{number, blow.cause, blow.head});
    drop_grenade(sim, fighter);
    forget_fighter(*sim.laid, number);
    clear_life(sim, fighter);
    sim.drop_orders.push_back(DropLoadout{number});
    if (sim.team_size > 1) finish_those_left(sim, fighter.team);
    mode::rules_of(sim).on_death(sim, number, killer);
    if (const auto mark = std::exchange(fighter.mark, std::nullopt)) mode::on_mark(sim, number, *mark);
}

void settle_deaths(Sim& sim, TickContext&) {
    for (auto& fighter : sim.fighters) {
        if (!fighter.in_play || fighter.health > 0) continue;
        qv_base::invariant(fighter.last_blow.has_value(), "health reaches zero only through the damage queue");
        const Blow blow = *std::exchange(fighter.last_blow, std::nullopt);
        if (fighter.fall)
            finish(sim, fighter.number, FallenEnd::finished, blow.cause);
        else if (can_fall(sim, fighter.number))
            fall(sim, fighter.number, blow);
        else
            kill(sim, fighter.number, blow);
    }
}

}  // namespace qv_sim::game
