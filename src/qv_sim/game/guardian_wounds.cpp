#include <algorithm>
#include <array>
#include <utility>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"

// How guardians are hit, fade and die.
namespace qv_sim::game {
namespace {

constexpr std::uint64_t loot_domain = 279;

void note_threat(Guardian& guardian, const Cause& cause, Tick now) {
    if (!cause.by_fighter()) return;
    guardian.threat = cause.fighter;
    guardian.threat_at = now;
}

void wound(Sim& sim, const GuardianWound& wound) {
    auto* guardian = find_guardian(sim, wound.guardian);
    if (!guardian || guardian->health <= 0 || wound.amount <= 0) return;
    const std::int32_t dealt = std::min(wound.amount, guardian->health);
    guardian->health -= dealt;
    guardian->hit_at = sim.tick;
    guardian->wounded_by = wound.cause;
    note_threat(*guardian, wound.cause, sim.tick);
    sim.events.push_back(GuardianDamaged{guardian->number, dealt, wound.cause});
}

// What a shield stops costs stamina and gives some health back, as a fighter's does.
void stop(Sim& sim, const Thorns& hit) {
    auto* guardian = find_guardian(sim, hit.guardian);
    if (!guardian || guardian->health <= 0 || hit.stopped <= 0) return;
    const auto& shield = sim.config->fighter.shield;
    const double points = double{shield.stamina_per_hp} * hit.stopped / config::health_per_hp;
    guardian->stamina -= std::min(guardian->stamina, stamina_of_points(points));
    const std::int32_t healing = scaled(hit.stopped, shield.health_share);
    guardian->health += std::clamp(healing, 0, std::max(full_guardian_health(sim) - guardian->health, 0));
    guardian->stopped_at = sim.tick;
    guardian->threat = hit.fighter;
    guardian->threat_at = sim.tick;
}

void decay(const Sim& sim, Guardian& guardian) {
    const auto& decay = sim.config->guardian.decay;
    const auto each = qv_base::saturate<std::uint32_t>(
        qv_base::round_half_away(decay.hp * static_cast<float>(config::health_per_hp)));
    const std::uint64_t sum = std::uint64_t{each} + guardian.decay_rest;
    guardian.decay_rest = static_cast<std::uint32_t>(sum % decay.every);
    guardian.health -= std::min(guardian.health, qv_base::saturate<std::int32_t>(sum / decay.every));
    if (guardian.health == 0) guardian.wounded_by = by_guardian(guardian.number);
}

// Two different firearms, one magazine each.
void leave_loot(Sim& sim, const Guardian& guardian) {
    std::array kinds{config::Weapon::Pistol, config::Weapon::AutoRifle, config::Weapon::Shotgun, config::Weapon::Rifle,
                     config::Weapon::Railgun};
    auto stream = rng::Stream::keyed(sim.seed, loot_domain, guardian.number);
    for (std::size_t i = 0; i < 2; ++i) {
        std::swap(kinds[i], kinds[i + stream.below(static_cast<std::uint32_t>(kinds.size() - i))]);
        sim.drop_orders.push_back(DropLoot{.guardian = guardian.number,
                                           .position = guardian.motion.position,
                                           .up = guardian.motion.up,
                                           .facing = guardian.motion.facing,
                                           .kind = config::item_of(kinds[i]),
                                           .amount = firearm(sim, kinds[i]).magazine});
    }
}

void bury(Sim& sim, const Guardian& guardian) {
    const Cause cause = guardian.wounded_by.value_or(by_guardian(guardian.number));
    sim.events.push_back(GuardianDied{guardian.number, cause});
    if (cause.by_fighter()) charge_bar(sim, cause.fighter, BarGain::guardian_kill);
    std::erase_if(sim.guardians->orders, [&](const GuardianOrder& order) { return order.guardian == guardian.number; });
    leave_loot(sim, guardian);
    mode::rules_of(sim).on_guardian_death(sim);
    schedule_guardian(sim);
}

}  // namespace

void hit_guardian(Sim& sim, const Guardian& guardian, const Cause& cause, std::int32_t amount,
                  std::optional<std::uint32_t> shot) {
    auto& wounds = sim.guardians->wounds;
    const auto same = std::ranges::find_if(wounds, [&](const GuardianWound& other) {
        return shot && other.shot == shot && other.guardian == guardian.number;
    });
    if (same == wounds.end())
        wounds.push_back({guardian.number, amount, cause, shot});
    else
        same->amount = qv_base::saturate<std::int32_t>(std::int64_t{same->amount} + amount);
}

void hit_guardian_shield(Sim& sim, const Guardian& guardian, const Cause& cause, std::int32_t amount, Vec3 point,
                         std::uint32_t shot, bool merges) {
    if (!cause.by_fighter()) return;
    sim.events.push_back(GuardianShieldHit{guardian.number, cause.fighter, point});
    auto& thorns = sim.guardians->thorns;
    const float share = sim.config->guardian.thorns_share;
    const auto same = std::ranges::find_if(thorns, [&](const Thorns& other) {
        return merges && other.merges && other.shot == shot && other.guardian == guardian.number;
    });
    if (same != thorns.end()) {
        same->stopped = qv_base::saturate<std::int32_t>(std::int64_t{same->stopped} + amount);
        if (same->entry) sim.damage[*same->entry].amount = std::max(scaled(same->stopped, share), 0);
        return;
    }

    Thorns hit{guardian.number, cause.fighter, shot, merges, amount, std::nullopt};
    const std::int32_t back = scaled(amount, share);
    if (back >= 1) {
        hit.entry = static_cast<std::uint32_t>(sim.damage.size());
        sim.damage.push_back({.target = cause.fighter,
                              .amount = back,
                              .from = middle(sim, guardian),
                              .cause = by_thorns(guardian.number)});
    }
    thorns.push_back(hit);
}

void wound_guardians(Sim& sim, TickContext&) {
    auto& guardians = *sim.guardians;
    for (std::size_t i = 0; i < guardians.wounds.size(); ++i) wound(sim, guardians.wounds[i]);
    for (const auto& hit : guardians.thorns) stop(sim, hit);
    guardians.wounds.clear();
    guardians.thorns.clear();
    for (auto& guardian : guardians.all)
        if (!guardian.scripted && guardian.health > 0) decay(sim, guardian);
}

void remove_dead_guardians(Sim& sim, TickContext&) {
    auto& all = sim.guardians->all;
    for (const auto& guardian : all)
        if (guardian.health <= 0) bury(sim, guardian);
    std::erase_if(all, [](const Guardian& guardian) { return guardian.health <= 0; });
}

}  // namespace qv_sim::game
