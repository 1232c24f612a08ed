#include "qv_sim/game/eraser.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/abilities.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/roots.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

Vec3 raised_point(const Sim& sim, Room room, Vec2 at, float lift) {
    const Vec3 floor = arena::floor_point(site(sim), room, at);
    return floor + geom::up_at(sim.arena->shape, floor) * lift;
}

// A ring in one tick, and what it has erased.
struct RingSweep {
    Sim& sim;
    EraserRing& ring;
    Vec3 centre;
    float radius = 0;
    std::uint32_t items = 0;
    std::uint32_t grenades = 0;
    bool found = false;
    bool ended_ultimate = false;

    bool contains(Vec3 point) const {
        const Vec3 way = point - centre;
        return dot(way, way) <= radius * radius;
    }
    bool contains(const Fighter& fighter) const { return fighter.is_standing() && contains(fighter.motion.position); }
    bool is_enemy(FighterId fighter) const { return are_enemies(sim, ring.owner, fighter); }
    void report(ErasedThing thing, std::uint32_t number, Vec3 point) {
        found = true;
        sim.events.push_back(AbilityEffect{ring.owner, thing, number, point});
    }
};

// It reaches its full radius in its last tick.
float radius_at(const config::EraserConfig& rules, Tick elapsed) {
    const Tick span = std::max<Tick>(rules.time, 2) - 1;
    const float grown = static_cast<float>(std::min(elapsed, span)) / static_cast<float>(span);
    return rules.radius_start + (rules.radius_end - rules.radius_start) * grown;
}

// Two rings may reach a thing in the same tick; the first one gets it.
bool claim(Laid& laid, Erased erased) {
    if (std::ranges::find(laid.erased, erased) != laid.erased.end()) return false;
    laid.erased.push_back(erased);
    return true;
}

void erase_things(RingSweep& sweep) {
    auto& sim = sweep.sim;
    for (const auto& item : sim.items) {
        if (!sweep.contains(item.point) || !claim(*sim.laid, {ErasedKind::item, item.number.value})) continue;
        ++sweep.items;
        sweep.report(ErasedThing::item, item.number.value, item.point);
    }
    for (const auto* grenades : {&sim.flying, &sim.lying})
        for (const auto& grenade : *grenades) {
            if (!sweep.contains(grenade.position) || !claim(*sim.laid, {ErasedKind::grenade, grenade.number})) continue;
            ++sweep.grenades;
            sweep.report(ErasedThing::grenade, grenade.number, grenade.position);
        }
}

bool end_ability(Sim& sim, const Fighter& fighter) {
    const auto phase = fighter.shield.phase;
    const bool scans = fighter.ability == config::Ability::Scan && fighter.held.end > sim.tick;
    if (phase == ShieldPhase::closed && !fighter.held.on && !scans) return false;
    if (phase == ShieldPhase::opening || phase == ShieldPhase::open)
        sim.events.push_back(ShieldClosing{fighter.number});
    if (fighter.held.on) sim.events.push_back(AuraOff{fighter.number});
    interrupt_ability(sim, fighter.number, Interruption::replaced);
    return true;
}

void end_powers(RingSweep& sweep, FighterId number) {
    auto& sim = sweep.sim;
    if (!sweep.is_enemy(number) || !end_ultimate(sim, number)) return;
    sweep.ended_ultimate = true;
    sweep.report(ErasedThing::ultimate, number.value, sim.fighters[number].motion.position);
}

void erase_enemies(RingSweep& sweep) {
    auto& sim = sweep.sim;
    FighterSet enemies;
    for (const auto& fighter : sim.fighters)
        if (sweep.contains(fighter) && sweep.is_enemy(fighter.number)) enemies.add(fighter.number);
    for (const FighterId enemy : enemies)
        if (end_ability(sim, sim.fighters[enemy]))
            sweep.report(ErasedThing::ability, enemy.value, sim.fighters[enemy].motion.position);

    // Owners of statues in the ring, and of darkness over its room, are caught too.
    for (const auto& statue : sim.laid->statues)
        if (sweep.contains(raised_point(sim, statue.room, {statue.place.x, statue.place.y}, statue.place.z)))
            enemies.add(statue.owner);
    for (const auto& eclipse : sim.laid->eclipses)
        if (eclipse.end > sim.tick && eclipse.rooms.has(sweep.ring.room)) enemies.add(eclipse.owner);
    for (const FighterId enemy : enemies) end_powers(sweep, enemy);

    for (auto& helper : sim.laid->helpers)
        if (sweep.is_enemy(helper.owner) && sweep.contains(helper.motion.position)) helper.health = 0;
}

void erase_roots(RingSweep& sweep) {
    auto& sim = sweep.sim;
    for (auto& roots : sim.laid->roots) {
        if (!sweep.is_enemy(roots.owner)) continue;
        for (std::size_t i = roots.points.size(); i-- > 1;) {  // the first is where they enter the room
            const Vec3 point = raised_point(sim, roots.room, roots.points[i].at, sweep.ring.lift);
            if (!sweep.contains(point)) continue;
            roots.points.erase(roots.points.begin() + static_cast<std::ptrdiff_t>(i));
            sweep.report(ErasedThing::trace, roots.owner.value, point);
        }
    }
}

// Frees everybody in the ring, its user too, from whatever the user's enemies hold them with.
void free_captives(RingSweep& sweep) {
    auto& sim = sweep.sim;
    auto& laid = *sim.laid;
    FighterSet inside;
    for (const auto& fighter : sim.fighters)
        if (sweep.contains(fighter)) inside.add(fighter.number);
    const auto removed = std::erase_if(laid.effects, [&](const Effect& effect) {
        return inside.has(effect.fighter) && is_root(sim, effect) && sweep.is_enemy(effect.source);
    });
    if (removed > 0)
        for (const FighterId fighter : inside) refresh_factors(laid, fighter);
    for (auto& tangle : laid.tangles)
        if (sweep.is_enemy(tangle.owner)) tangle.members -= inside;
    std::erase_if(laid.tangles, [](const Tangle& tangle) { return tangle.members.empty(); });

    for (const FighterId fighter : inside) {
        const auto& exposure = sim.biomes->radiation.exposures[fighter];
        if (exposure.left == 0 || !exposure.owner || !sweep.is_enemy(*exposure.owner)) continue;
        if (claim(laid, {ErasedKind::irradiation, fighter.value}))
            sweep.report(ErasedThing::trace, exposure.owner->value, sim.fighters[fighter].motion.position);
    }
}

void settle(RingSweep& sweep) {
    if (!sweep.found) return;
    auto& sim = sweep.sim;
    const auto& rules = sim.config->fighter.eraser;
    const auto share = [&](std::uint32_t percent) {
        return std::int64_t{stamina_of_points(percent * double{sim.config->fighter.stamina_full} / 100)};
    };
    std::int64_t change = sweep.items * share(rules.item_refund_percent);
    change -= sweep.grenades * share(rules.grenade_fee_percent);
    if (sweep.ended_ultimate && !sweep.ring.ultimate_paid) {
        change -= share(rules.ult_cost_percent) - share(rules.stamina_cost_percent);
        sweep.ring.ultimate_paid = true;
    }
    auto& user = sim.fighters[sweep.ring.owner];
    if (change < 0)
        spend_stamina(sim, user, qv_base::saturate<std::uint32_t>(-change));
    else
        gain_stamina(sim, user, qv_base::saturate<std::uint32_t>(change));
}

void take_grenade_away(Sim& sim, std::uint32_t number) {
    for (auto* grenades : {&sim.flying, &sim.lying})
        std::erase_if(*grenades, [&](const Grenade& grenade) { return grenade.number == number; });
}

}  // namespace

void start_ring(Sim& sim, const Fighter& fighter) {
    remove_ring(*sim.laid, fighter.number);
    const Vec3 place = arena::room_coords(site(sim), fighter.room, fighter.motion.position);
    sim.laid->rings.push_back({.owner = fighter.number,
                               .room = fighter.room,
                               .anchor = {place.x, place.y},
                               .lift = place.z,
                               .start = sim.tick});
}

void remove_ring(Laid& laid, FighterId fighter) {
    std::erase_if(laid.rings, [&](const EraserRing& ring) { return ring.owner == fighter; });
}

void grow_ring(Sim& sim, FighterId user) {
    auto& rings = sim.laid->rings;
    const auto ring = std::ranges::find(rings, user, &EraserRing::owner);
    if (ring == rings.end()) return;
    RingSweep sweep{.sim = sim,
                    .ring = *ring,
                    .centre = raised_point(sim, ring->room, ring->anchor, ring->lift),
                    .radius = radius_at(sim.config->fighter.eraser, qv_base::ticks_between(ring->start, sim.tick))};
    erase_things(sweep);
    erase_enemies(sweep);
    erase_roots(sweep);
    free_captives(sweep);
    settle(sweep);
}

void apply_erased(Sim& sim) {
    for (const auto& [kind, number] : sim.laid->erased) {
        if (kind == ErasedKind::item) take_from_floor(sim, ItemId(number));
        if (kind == ErasedKind::grenade) take_grenade_away(sim, number);
        if (kind == ErasedKind::irradiation) clear_exposure(sim, FighterId(number));
    }
    sim.laid->erased.clear();
    sim.grenades_due = next_blast(sim);
}

}  // namespace qv_sim::game
