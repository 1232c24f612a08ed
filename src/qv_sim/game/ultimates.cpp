#include "qv_sim/game/ultimates.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/powers.hpp"
#include "qv_sim/game/roots.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

constexpr std::uint64_t units_a_tick = 10000;  // of the bar, while no enemy is near

const config::UltimateConfig& bar_rules(const Sim& sim) { return sim.config->fighter.ultimate; }

Tick time_of(const Sim& sim, const Fighter& fighter) { return sim.config->races.race(fighter.race).ultimate.time; }

// The bar rests while the ultimate runs and while the fighter is down.
void fill(Sim& sim, Fighter& fighter, std::uint64_t gain) {
    const std::uint64_t full = full_bar(sim);
    auto& charge = fighter.ultimate.charge;
    if (!fighter.is_standing() || fighter.ultimate.until != 0 || charge >= full) return;
    gain = std::min(gain, full);
    if (fighter.ability == config::Ability::Ascetic)
        gain = gain * (100 + std::uint64_t{sim.config->fighter.ascetic.ult_bonus_percent}) / 100;
    charge = static_cast<std::uint32_t>(std::min(charge + gain, full));
    if (charge == full) sim.events.push_back(BarFull{fighter.number});
}

// Rooms with members of more than one team alive: everybody there has an enemy near.
RoomSet contested_rooms(const Sim& sim) {
    std::array<FighterId, 640> first;
    first.fill(no_fighter);
    RoomSet contested;
    for (const auto& fighter : sim.fighters) {
        if (!fighter.is_alive()) continue;
        auto& other = first[fighter.room];
        if (other == no_fighter)
            other = fighter.number;
        else if (are_enemies(sim, other, fighter.number))
            contested.add(fighter.room);
    }
    return contested;
}

void fill_bars(Sim& sim) {
    const auto contested = contested_rooms(sim);
    const std::uint64_t factor = bar_rules(sim).enemy_near_factor;
    for (auto& fighter : sim.fighters) fill(sim, fighter, units_a_tick * (contested.has(fighter.room) ? factor : 1));
}

void finish(Sim& sim, Fighter& fighter) {
    fighter.ultimate.until = 0;
    clear_power(sim, fighter);
}

void run(Sim& sim, Fighter& fighter) {
    const Tick until = fighter.ultimate.until;
    const bool acts = fighter.is_standing() || fighter.race == config::Race::Plants;
    if (until == 0 || !acts) return;
    if (sim.tick >= until) return finish(sim, fighter);
    const Tick time = time_of(sim, fighter);
    run_power(sim, fighter, time - std::min(until - sim.tick, time));
}

}  // namespace

void run_ultimates(Sim& sim, TickContext&) {
    fill_bars(sim);
    for (auto& fighter : sim.fighters) run(sim, fighter);
    wither_roots(sim);
}

bool start_ultimate(Sim& sim, FighterId number) {
    auto& fighter = sim.fighters[number];
    auto& [charge, until] = fighter.ultimate;
    if (!fighter.is_standing() || is_on_knees(sim, number) || until != 0 || charge < full_bar(sim)) return false;
    charge = 0;
    until = qv_base::add_ticks(sim.tick, time_of(sim, fighter));
    sim.events.push_back(UltimateStarted{number});
    start_power(sim, fighter);
    return true;
}

bool end_ultimate(Sim& sim, FighterId number) {
    auto& fighter = sim.fighters[number];
    if (fighter.ultimate.until == 0 || fighter.race == config::Race::Plants) return false;
    finish(sim, fighter);
    if (fighter.is_standing()) sim.events.push_back(UltimateEnded{number});
    return true;
}

std::uint32_t full_bar(const Sim& sim) {
    return qv_base::saturate<std::uint32_t>(std::uint64_t{bar_rules(sim).full_time} * units_a_tick);
}

void charge_bar(Sim& sim, FighterId number, BarGain gain, std::int32_t hundredths) {
    const auto& rules = bar_rules(sim);
    const auto percent = [&](std::uint64_t share) { return full_bar(sim) * share / 100; };
    const auto health = [&](std::uint32_t hp_per_percent) {
        return std::uint64_t{rules.full_time} * static_cast<std::uint64_t>(std::max(hundredths, 0)) / hp_per_percent;
    };
    const auto units = [&] {
        switch (gain) {
            case BarGain::kill: return percent(rules.kill_percent);
            case BarGain::guardian_kill: return percent(rules.guardian_kill_percent);
            case BarGain::scan: return percent(rules.scan_percent);
            case BarGain::healed: return health(rules.heal_hp_per_percent);
            case BarGain::stopped: return health(rules.shield_hp_per_percent);
        }
        return std::uint64_t{0};
    };
    fill(sim, sim.fighters[number], units());
}

}  // namespace qv_sim::game
