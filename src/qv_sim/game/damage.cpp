#include "qv_sim/game/damage.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/entanglement.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

MatchPhase match_phase(const Sim& sim) { return mode::phase_at(sim.mode->plan, sim.tick); }

void credit(Sim& sim, const Damage& damage, std::int32_t dealt) {
    const FighterId source = credited_fighter(sim, damage.target, damage.cause);
    if (source == no_fighter) return;
    sim.fighters[damage.target].exposed = true;
    auto& total = sim.fighters[source].damage_dealt;
    total = qv_base::saturate<std::int32_t>(std::int64_t{total} + dealt);
    sim.hits.push_back({.amount = dealt, .from = damage.from, .target = damage.target, .source = source});
}

void drain(Sim& sim, const Drain& drain) {
    const auto& target = sim.fighters[drain.target];
    const Damage damage{.target = drain.target,
                        .amount = std::min(drain.amount, target.health - drain.floor),
                        .from = drain.from,
                        .cause = by_ultimate(drain.source)};
    const std::int32_t dealt = deal_damage(sim, damage);
    if (dealt == 0) return;
    pass_harm_on(sim, damage, dealt);
    if (drain.source != no_fighter) heal(sim, sim.fighters[drain.source], dealt, HealSource::drain);
}

// A photon shield turns damage into a little health, at the cost of stamina.
void stop_with_shield(Sim& sim, const Damage& damage) {
    auto& fighter = sim.fighters[damage.target];
    if (!fighter.is_alive() || damage.amount <= 0) return;
    const auto& shield = sim.config->fighter.shield;
    charge_bar(sim, damage.target, BarGain::stopped, damage.amount);
    spend_stamina(sim, fighter,
                  stamina_of_points(double{shield.stamina_per_hp} * damage.amount / config::health_per_hp));
    heal(sim, fighter, scaled(damage.amount, shield.health_share), HealSource::shield);
}

}  // namespace

std::int32_t scaled(std::int32_t amount, float factor) {
    if (factor == 1) return amount;
    return qv_base::saturate<std::int32_t>(qv_base::round_half_away(static_cast<float>(amount) * factor));
}

std::int32_t hundredths(std::uint32_t hp) {
    return qv_base::saturate<std::int32_t>(std::int64_t{hp} * config::health_per_hp);
}

std::int32_t per_tick(std::uint32_t hp_per_second, std::uint32_t& rest) {
    const std::uint64_t sum = std::uint64_t{hp_per_second} * config::health_per_hp + rest;
    rest = static_cast<std::uint32_t>(sum % config::ticks_per_second);
    return qv_base::saturate<std::int32_t>(sum / config::ticks_per_second);
}

float harm_factor(const Sim& sim, FighterId target, const Cause& cause) {
    const float factor = factors_of(sim, target).harm;
    const auto* statue = statue_of(sim, target);
    if (!statue) return factor;
    const bool breaks =
        cause.kind == CauseKind::weapon || cause.kind == CauseKind::grenade || cause.kind == CauseKind::strike;
    return breaks ? factor * statue->harm_share : 0;
}

std::int32_t deal_damage(Sim& sim, const Damage& damage) {
    auto& target = sim.fighters[damage.target];
    if (!target.is_alive() || match_phase(sim) == MatchPhase::scramble) return 0;
    const std::int32_t amount = scaled(damage.amount, harm_factor(sim, damage.target, damage.cause));
    if (amount <= 0) return 0;

    const std::int32_t dealt = std::min(amount, target.health);
    target.health -= dealt;
    target.hurt_at = sim.tick;
    if (target.health == 0) target.last_blow = Blow{damage.cause, damage.head};
    credit(sim, damage, dealt);
    sim.events.push_back(Damaged{damage.target, dealt, damage.cause, damage.head});
    return dealt;
}

std::int32_t heal(Sim& sim, Fighter& fighter, std::int32_t amount, HealSource source) {
    if (!fighter.is_standing() || factors_of(sim, fighter.number).has(EffectKind::unhealable)) return 0;
    if (match_phase(sim) == MatchPhase::sudden_death) return 0;
    const std::int32_t gained = std::min(amount, fighter.full_health - fighter.health);
    if (gained <= 0) return 0;
    fighter.health += gained;
    sim.events.push_back(Healed{fighter.number, gained, source});
    return gained;
}

void apply_damage(Sim& sim, TickContext& tick) {
    if (!tick.is_replica()) {
        for (const auto& entry : sim.laid->drains) drain(sim, entry);
        for (std::size_t i = 0; i < sim.damage.size(); ++i) {
            const Damage damage = sim.damage[i];
            if (damage.on_shield) {
                stop_with_shield(sim, damage);
                continue;
            }
            if (const std::int32_t dealt = deal_damage(sim, damage)) pass_harm_on(sim, damage, dealt);
        }
    }
    sim.laid->drains.clear();
    sim.damage.clear();
}

}  // namespace qv_sim::game
