#include "qv_sim/game/entanglement.hpp"

#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/reach.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

// What passes on is dealt at once and passes no further, so nothing echoes. `reached` have had their part of the hit.
void pass_on(Sim& sim, const Tangle& tangle, std::int32_t dealt, FighterSet& reached) {
    const auto& quantum = sim.fighters[tangle.owner];
    Damage passed{.amount = dealt, .from = eyes(sim, quantum), .cause = by_ultimate(tangle.owner)};
    for (const FighterId member : tangle.members - reached) {
        passed.target = member;
        deal_damage(sim, passed);
    }
    reached |= tangle.members;
    if (reached.has(tangle.owner)) return;
    reached.add(tangle.owner);
    passed.target = tangle.owner;
    passed.amount = scaled(dealt, ultimate_of(sim, quantum).harm_share);
    deal_damage(sim, passed);
}

}  // namespace

void entangle(Sim& sim, Fighter& quantum) {
    const auto enemies = enemies_in_range(sim, quantum);
    if (enemies.empty()) return;
    lay(*sim.laid, Tangle{.members = enemies, .end = quantum.ultimate.until, .owner = quantum.number});
}

void pay_for_entanglement(Sim& sim, Fighter& quantum, Tick) { hurt_each_second(sim, quantum, quantum.number); }

void pass_harm_on(Sim& sim, const Damage& damage, std::int32_t dealt) {
    FighterSet reached{damage.target};
    for (const auto& tangle : sim.laid->tangles) {
        const bool is_price = damage.target == tangle.owner && damage.cause == by_ultimate(tangle.owner);
        const bool is_linked = damage.target == tangle.owner || tangle.members.has(damage.target);
        if (is_linked && !is_price) pass_on(sim, tangle, dealt, reached);
    }
}

}  // namespace qv_sim::game
