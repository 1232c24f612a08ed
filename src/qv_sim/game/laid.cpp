#include "qv_sim/game/laid.hpp"

#include <algorithm>
#include <utility>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/geom/body.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

void note_end(Laid& laid, Tick end) { laid.earliest_end = std::min(laid.earliest_end, end); }

template <class List>
void drop_ended(List& list, Tick now) {
    std::erase_if(list, [&](const auto& entry) { return entry.end <= now; });
}

template <class List>
Tick first_end(const List& list) {
    Tick first = qv_base::never;
    for (const auto& entry : list) first = std::min(first, entry.end);
    return first;
}

Tick first_end(const Laid& laid) {
    return std::min({first_end(laid.effects), first_end(laid.marks), first_end(laid.roots), first_end(laid.eclipses),
                     first_end(laid.tangles), first_end(laid.links)});
}

void drop_ended_effects(Laid& laid, Tick now) {
    FighterSet freed;
    for (const auto& effect : laid.effects)
        if (effect.end <= now) freed.add(effect.fighter);
    drop_ended(laid.effects, now);
    for (const FighterId fighter : freed) refresh_factors(laid, fighter);
}

template <class List>
void drop_owned(List& list, FighterId owner) {
    std::erase_if(list, [&](const auto& entry) { return entry.owner == owner; });
}

}  // namespace

void expire_laid(Sim& sim, TickContext&) {
    auto& laid = *sim.laid;
    laid.attacked = {};
    if (sim.tick < laid.earliest_end) return;
    drop_ended(laid.marks, sim.tick);
    drop_ended_effects(laid, sim.tick);
    drop_ended(laid.roots, sim.tick);
    drop_ended(laid.eclipses, sim.tick);
    drop_ended(laid.tangles, sim.tick);
    drop_ended(laid.links, sim.tick);
    laid.earliest_end = first_end(laid);
}

void refresh_factors(Laid& laid, FighterId fighter) {
    Factors factors;
    for (const auto& effect : laid.effects) {
        if (effect.fighter != fighter) continue;
        factors.kinds |= static_cast<std::uint16_t>(1u << static_cast<unsigned>(effect.kind));
        if (effect.kind == EffectKind::speed) factors.speed *= effect.value;
        if (effect.kind == EffectKind::harm) factors.harm *= effect.value;
        if (effect.kind == EffectKind::shot_power) factors.shot_power *= effect.value;
    }
    laid.factors[fighter] = factors;
}

void apply_effect(Sim& sim, FighterId source, FighterId fighter, EffectKind kind, float value, Tick duration) {
    auto& laid = *sim.laid;
    const Effect effect{qv_base::add_ticks(sim.tick, duration), value, source, fighter, kind};
    const auto same = std::ranges::find_if(laid.effects, [&](const Effect& other) {
        return other.source == source && other.fighter == fighter && other.kind == kind;
    });
    if (same != laid.effects.end())
        *same = effect;
    else
        laid.effects.push_back(effect);
    note_end(laid, effect.end);
    refresh_factors(laid, fighter);
}

void remove_effects(Sim& sim, FighterId source, FighterId fighter, EffectKind kind) {
    auto& laid = *sim.laid;
    const auto removed = std::erase_if(laid.effects, [&](const Effect& effect) {
        return effect.source == source && effect.fighter == fighter && effect.kind == kind;
    });
    if (removed > 0) refresh_factors(laid, fighter);
}

void put_mark(Laid& laid, const Mark& mark) {
    std::erase_if(laid.marks,
                  [&](const Mark& other) { return other.fighter == mark.fighter && other.kind == mark.kind; });
    if (mark.seen.empty() || mark.seers.empty()) return;
    laid.marks.push_back(mark);
    note_end(laid, mark.end);
}

void lay(Laid& laid, Roots roots) {
    note_end(laid, roots.end);
    laid.roots.push_back(std::move(roots));
}
void lay(Laid& laid, const Eclipse& eclipse) {
    note_end(laid, eclipse.end);
    laid.eclipses.push_back(eclipse);
}
void lay(Laid& laid, const Tangle& tangle) {
    note_end(laid, tangle.end);
    laid.tangles.push_back(tangle);
}
void lay(Laid& laid, const Link& link) {
    note_end(laid, link.end);
    laid.links.push_back(link);
}

void clear_laid(Laid& laid, FighterId owner) {
    std::erase_if(laid.marks, [&](const Mark& mark) { return mark.fighter == owner; });
    drop_owned(laid.turrets, owner);
    drop_owned(laid.charges, owner);
    drop_owned(laid.roots, owner);
    drop_owned(laid.eclipses, owner);
    drop_owned(laid.statues, owner);
    drop_owned(laid.tangles, owner);
    drop_owned(laid.links, owner);
}

void clear_effects(Laid& laid, FighterId fighter) {
    std::erase_if(laid.effects, [&](const Effect& effect) { return effect.fighter == fighter; });
    laid.factors[fighter] = {};
    for (auto& tangle : laid.tangles) tangle.members.remove(fighter);
    std::erase_if(laid.tangles, [](const Tangle& tangle) { return tangle.members.empty(); });
}

void forget_fighter(Laid& laid, FighterId fighter) {
    clear_effects(laid, fighter);
    laid.drain_rests[fighter] = 0;
    laid.attacked.remove(fighter);

    for (auto& mark : laid.marks) mark.seen.remove(fighter);
    std::erase_if(laid.marks, [](const Mark& mark) { return mark.seen.empty(); });
    std::erase_if(laid.links, [&](const Link& link) { return link.owner == fighter || link.target == fighter; });

    drop_owned(laid.turrets, fighter);
    drop_owned(laid.charges, fighter);
    drop_owned(laid.roots, fighter);
    drop_owned(laid.statues, fighter);
    drop_owned(laid.tangles, fighter);
    drop_owned(laid.helpers, fighter);
    drop_owned(laid.rings, fighter);
    for (auto& helper : laid.helpers)
        if (helper.target == fighter) helper.target.reset();
}

bool has_effect(const Sim& sim, FighterId fighter, EffectKind kind) { return factors_of(sim, fighter).has(kind); }

const Factors& factors_of(const Sim& sim, FighterId fighter) { return sim.laid->factors[fighter]; }

bool is_on_knees(const Sim& sim, FighterId fighter) {
    const Tick rammed_until = sim.biomes->labyrinth[fighter].knees_until;
    return has_effect(sim, fighter, EffectKind::on_knees) || (rammed_until != 0 && sim.tick <= rammed_until);
}

std::optional<PaneHit> first_pane(const Sim& sim, Vec3 from, Vec3 to, FighterId attacker) {
    const auto& barriers = sim.biomes->quantum_field.barriers;
    if (barriers.empty()) return std::nullopt;
    if (attacker != no_fighter) {
        const auto& race = sim.config->races.race(sim.fighters[attacker].race);
        if (race.home_biome == config::Biome::QuantumField) return std::nullopt;
    }
    const Vec3 way = to - from;
    const float reach = length(way);
    if (!(reach > 0)) return std::nullopt;

    const auto here = site(sim);
    std::optional<PaneHit> first;
    for (std::size_t i = 0; i < barriers.size(); ++i) {
        const auto& [room, start, end] = barriers[i];
        const auto pane = arena::standing_panel(here, room, start, end, sim.config->fighter.capsule_height);
        const auto hit = geom::cast_at_panel(from, way / reach, pane);
        if (!hit || *hit > reach || (first && *hit >= first->distance)) continue;
        first = PaneHit{static_cast<std::uint16_t>(i), *hit};
    }
    return first;
}

const Statue* statue_of(const Sim& sim, FighterId fighter) {
    for (const auto& statue : sim.laid->statues)
        if (statue.owner == fighter) return &statue;
    return nullptr;
}

}  // namespace qv_sim::game
