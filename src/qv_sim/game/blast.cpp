#include "qv_sim/game/blast.hpp"

#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

namespace {

// The damage at a point, ignoring obstacles.
std::int32_t strength(const Sim& sim, const Blast& blast, Vec3 point) {
    const auto& config = sim.config->weapons.grenade;
    const float off = distance(point, blast.at);
    if (!(off < config.radius)) return 0;
    auto full = hundredths(config.damage);
    if (blast.hot) full = scaled(full, sim.config->biomes.forge.heat_factor);
    return scaled(full, 1 - off / config.radius);
}

bool has_clear_path(const Sim& sim, const Blast& blast, Vec3 point) {
    return arena::line_clear(site(sim), arena::For::Blast, blast.at, point) &&
           !first_pane(sim, blast.at, point, blast.owner);
}

// Who covers a point with a photon shield. Each shield is reported once per blast.
std::optional<FighterId> cover(Sim& sim, const Blast& blast, Vec3 point, FighterSet& reported) {
    const auto shield = first_shield(sim, blast.at, point, no_fighter);
    if (!shield) return std::nullopt;
    if (!reported.has(shield->holder)) {
        const Vec3 way = point - blast.at;
        const Vec3 at = blast.at + way * (shield->distance / length(way));
        sim.events.push_back(ShieldStopped{shield->holder, blast.owner, at});
        reported.add(shield->holder);
    }
    return shield->holder;
}

void hit_fighters(Sim& sim, const Blast& blast, FighterSet& reported) {
    for (const auto& fighter : sim.fighters) {
        if (!fighter.in_play || fighter.fall) continue;
        const Vec3 middle = target_of(sim, fighter).middle();
        const auto damage = strength(sim, blast, middle);
        if (damage <= 0 || !has_clear_path(sim, blast, middle)) continue;
        const auto holder = cover(sim, blast, middle, reported);
        if (holder && (holder != fighter.number || holder == blast.owner)) continue;
        sim.damage.push_back({.target = fighter.number,
                              .amount = damage,
                              .from = blast.at,
                              .cause = by_grenade(blast.owner),
                              .on_shield = holder.has_value()});
    }
}

void hit_guardians(Sim& sim, const Blast& blast, FighterSet& reported) {
    for (const auto& guardian : sim.guardians->all) {
        const Vec3 middle = target_of(sim, guardian).middle();
        const auto damage = strength(sim, blast, middle);
        if (damage <= 0 || !has_clear_path(sim, blast, middle) || cover(sim, blast, middle, reported)) continue;
        const Vec3 way = middle - blast.at;
        const float off = length(way);
        const auto shield = off > 0 ? cast_at_shield(sim, guardian, blast.at, way / off, off) : std::nullopt;
        if (shield)
            hit_guardian_shield(sim, guardian, by_grenade(blast.owner), damage, blast.at + way / off * *shield, 0,
                                false);
        else
            hit_guardian(sim, guardian, by_grenade(blast.owner), damage);
    }
}

void hit_helpers(Sim& sim, const Blast& blast, FighterSet& reported) {
    for (auto& helper : sim.laid->helpers) {
        const Vec3 middle = target_of(sim, helper).middle();
        const auto damage = strength(sim, blast, middle);
        if (damage > 0 && has_clear_path(sim, blast, middle) && !cover(sim, blast, middle, reported))
            hit_helper(sim, helper, by_grenade(blast.owner), damage, middle);
    }
}

}  // namespace

void blast(Sim& sim, const Blast& blast) {
    FighterSet reported;
    hit_fighters(sim, blast, reported);
    hit_guardians(sim, blast, reported);
    hit_helpers(sim, blast, reported);
}

}  // namespace qv_sim::game
