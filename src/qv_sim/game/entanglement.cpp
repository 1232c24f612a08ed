#include "qv_sim/game/entanglement.hpp"

#include <ranges>

#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/reach.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

// Damage that is passed on is dealt at once and not passed on again, so nothing echoes.
void pass_on(Sim& sim, const Tangle& tangle, FighterId to, std::int32_t amount) {
    const Vec3 from = eyes(sim, sim.fighters[tangle.owner]);
    deal_damage(sim, {.target = to, .amount = amount, .from = from, .cause = by_ultimate(tangle.owner)});
}

}  // namespace

void entangle(Sim& sim, Fighter& quantum) {
    const auto enemies = enemies_in_range(sim, quantum);
    if (enemies.empty()) return;
    lay(*sim.laid, Tangle{.members = enemies, .end = quantum.ultimate.until, .owner = quantum.number});
}

void pay_for_entanglement(Sim& sim, Fighter& quantum, Tick) { hurt_over_time(sim, quantum, quantum.number); }

void pass_harm_on(Sim& sim, const Damage& damage, std::int32_t dealt) {
    const auto is_linked = [&](const Tangle& tangle) {
        const bool is_price = damage.target == tangle.owner && damage.cause == by_ultimate(tangle.owner);
        return !is_price && (damage.target == tangle.owner || tangle.members.has(damage.target));
    };
    FighterSet reached{damage.target};  // already hurt by this hit
    for (const auto& tangle : sim.laid->tangles | std::views::filter(is_linked)) {
        for (const FighterId member : tangle.members - reached) pass_on(sim, tangle, member, dealt);
        reached |= tangle.members;
    }
    // A tangle's owner takes only a share, unless the hit has reached it through somebody else's tangle.
    for (const auto& tangle : sim.laid->tangles | std::views::filter(is_linked)) {
        if (reached.has(tangle.owner)) continue;
        reached.add(tangle.owner);
        pass_on(sim, tangle, tangle.owner, scaled(dealt, ultimate_of(sim, sim.fighters[tangle.owner]).harm_share));
    }
}

}  // namespace qv_sim::game
