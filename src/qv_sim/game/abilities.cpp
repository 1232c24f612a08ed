#include "qv_sim/game/abilities.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/eraser.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/map/rooms.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

using config::Ability;

// --- Photon shield ---

void begin(Shield& shield, ShieldPhase phase, Tick time) { shield = {phase, qv_base::saturate<std::uint8_t>(time)}; }

void advance(Shield& shield) {
    if (shield.phase != ShieldPhase::opening && shield.phase != ShieldPhase::closing) return;
    if (shield.left > 1)
        --shield.left;
    else
        shield = {shield.phase == ShieldPhase::opening ? ShieldPhase::open : ShieldPhase::closed, 0};
}

void close_shield(Sim& sim, Fighter& fighter) {
    const auto phase = fighter.shield.phase;
    if (phase != ShieldPhase::opening && phase != ShieldPhase::open) return;
    begin(fighter.shield, ShieldPhase::closing, sim.config->fighter.shield.close_time);
    sim.events.push_back(ShieldClosing{fighter.number});
}

void press_shield(Sim& sim, Fighter& fighter) {
    if (fighter.shield.phase != ShieldPhase::closed) return close_shield(sim, fighter);
    if (fighter.stamina < sim.numbers->stamina->shield_to_raise) return;
    begin(fighter.shield, ShieldPhase::opening, sim.config->fighter.shield.open_time);
    sim.events.push_back(ShieldOpening{fighter.number});
}

// --- Healing aura ---

void turn_off_aura(Sim& sim, Fighter& fighter) {
    if (!fighter.held.on) return;
    fighter.held.on = false;
    fighter.held.idle = 0;
    sim.events.push_back(AuraOff{fighter.number});
}

void press_aura(Sim& sim, Fighter& fighter) {
    if (fighter.held.on) return turn_off_aura(sim, fighter);
    if (fighter.stamina < sim.numbers->stamina->heal_to_turn_on) return;
    fighter.held.on = true;
    fighter.held.idle = 0;
    sim.events.push_back(AuraOn{fighter.number});
}

bool heals(const Sim& sim, const Fighter& healer, const Fighter& other) {
    if (!other.is_standing() || other.health >= other.full_health) return false;
    if (healer.number != other.number && !are_allies(sim, healer.number, other.number)) return false;
    const Vec3 way = other.motion.position - healer.motion.position;
    const float radius = sim.config->fighter.heal.radius;
    return dot(way, way) <= radius * radius;
}

// Nobody gets more from two auras than from one.
void tick_aura(Sim& sim, Fighter& healer, FighterSet& healed) {
    const auto& aura = sim.config->fighter.heal;
    bool heals_somebody = false;
    for (auto& fighter : sim.fighters) {
        if (healed.has(fighter.number) || !heals(sim, healer, fighter)) continue;
        healed.add(fighter.number);
        const auto amount = per_tick(aura.health_per_second, fighter.held.remainder);
        const auto gained = heal(sim, fighter, amount, HealSource::aura);
        if (gained <= 0) continue;
        heals_somebody = true;
        charge_bar(sim, healer.number, BarGain::healed, gained);
    }
    healer.held.idle = heals_somebody ? 0 : qv_base::add_ticks(healer.held.idle, 1);
    if (healer.held.idle >= aura.idle_time) turn_off_aura(sim, healer);
}

// --- Instant abilities ---

// Pays for an ability with a cooldown. False while it cools down or if stamina is too low.
bool pay_press(Sim& sim, Fighter& fighter, std::uint32_t cost) {
    if (sim.tick < fighter.held.ready || fighter.stamina < cost) return false;
    spend_stamina(sim, fighter, cost);
    return true;
}

void press_scan(Sim& sim, const TickContext& tick, Fighter& fighter) {
    const auto& scan = sim.config->fighter.scan;
    if (!pay_press(sim, fighter, sim.numbers->stamina->scan_cost)) return;
    if (tick.is_replica()) return;
    const auto rooms = map::rooms_in_reach(sim.cube, {fighter.room}, scan.rooms, std::nullopt);
    FighterSet found;
    for (const auto& other : sim.fighters)
        if (other.in_play && rooms.has(other.room)) found.add(other.number);
    found.remove(fighter.number);

    fighter.held.found = found;
    fighter.held.ready = fighter.held.end = qv_base::add_ticks(sim.tick, scan.time);
    charge_bar(sim, fighter.number, BarGain::scan);
}

void press_ammo(Sim& sim, Fighter& fighter) {
    const auto cost = sim.numbers->stamina->ammo_cost;
    auto* gun = fighter.gun(fighter.in_hand);
    if (!gun || !*gun || fighter.stamina < cost) return;
    auto& rounds = **gun;
    const std::uint64_t held = std::uint64_t{rounds.loaded} + rounds.reserve;
    const std::uint64_t most = max_rounds(sim, fighter.in_hand);
    if (held >= most) return;
    const auto gain =
        static_cast<std::uint32_t>(std::min<std::uint64_t>(firearm(sim, fighter.in_hand).magazine, most - held));
    if (gain == 0) return;
    rounds.reserve += gain;
    spend_stamina(sim, fighter, cost);
    sim.events.push_back(AmmoGiven{fighter.number, fighter.in_hand, gain});
}

void press_eraser(Sim& sim, const TickContext& tick, Fighter& fighter) {
    if (!pay_press(sim, fighter, sim.numbers->stamina->eraser_cost)) return;
    fighter.held.ready = fighter.held.end = qv_base::add_ticks(sim.tick, sim.config->fighter.eraser.time);
    sim.events.push_back(EraserPressed{fighter.number, fighter.motion.position});
    if (!tick.is_replica()) start_ring(sim, fighter);
}

void end_scan_or_ring(Sim& sim, Fighter& fighter) {
    fighter.held.found = {};
    fighter.held.end = 0;
    if (fighter.ability == Ability::Eraser) remove_ring(*sim.laid, fighter.number);
}

}  // namespace

void expire_abilities(Sim& sim, TickContext&) {
    for (auto& fighter : sim.fighters)
        if (fighter.held.end != 0 && fighter.held.end <= sim.tick) end_scan_or_ring(sim, fighter);
}

void use_ability(Sim& sim, TickContext& tick, FighterId number, bool pressed) {
    auto& fighter = sim.fighters[number];
    if (!fighter.ability) return;
    if (fighter.ability == Ability::Shield) advance(fighter.shield);
    if (!pressed) return;
    switch (*fighter.ability) {
        case Ability::Shield: return press_shield(sim, fighter);
        case Ability::Heal: return press_aura(sim, fighter);
        case Ability::Scan: return press_scan(sim, tick, fighter);
        case Ability::Ammo: return press_ammo(sim, fighter);
        case Ability::Eraser: return press_eraser(sim, tick, fighter);
        case Ability::Ascetic:
        case Ability::WorldTwist: return;  // turns are ordered by Command::twist
    }
}

void tick_abilities(Sim& sim) {
    FighterSet healed;
    for (auto& fighter : sim.fighters) {
        if (fighter.held.on) tick_aura(sim, fighter, healed);
        if (fighter.ability == Ability::Eraser && fighter.held.end != 0) grow_ring(sim, fighter.number);
    }
    for (auto& fighter : sim.fighters)
        if (!healed.has(fighter.number)) fighter.held.remainder = 0;
    if (!sim.laid->erased.empty()) apply_erased(sim);
}

void interrupt_ability(Sim& sim, FighterId number, Interruption why) {
    auto& fighter = sim.fighters[number];
    if (why == Interruption::soft) {
        close_shield(sim, fighter);
        turn_off_aura(sim, fighter);
        return;
    }
    fighter.shield = {};
    fighter.held = {};
    remove_ring(*sim.laid, number);
}

}  // namespace qv_sim::game
