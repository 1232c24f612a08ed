#include "qv_sim/game/eclipse.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/reach.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

std::int32_t drink_health(Sim& sim, const Fighter& keeper, const Fighter& enemy, std::int32_t lacking) {
    const std::int32_t floor = scaled(enemy.full_health, ultimate_of(sim, keeper).keep_share);
    const std::int32_t taken = std::min(std::max(enemy.health - floor, 0), lacking);
    const bool gives = harm_factor(sim, enemy.number, by_ultimate(keeper.number)) > 0;
    if (taken <= 0 || !gives) return 0;
    sim.laid->drains.push_back(
        {.target = enemy.number, .source = keeper.number, .amount = taken, .floor = floor, .from = eyes(sim, keeper)});
    return taken;
}

void drink_stamina(Sim& sim, Fighter& keeper, Fighter& enemy) {
    const auto full = sim.numbers->stamina->full;
    const auto floor =
        qv_base::saturate<std::uint32_t>(qv_base::round_half_away(double{ultimate_of(sim, keeper).keep_share} * full));
    const auto spare = enemy.stamina - std::min(enemy.stamina, floor);
    const auto taken = std::min(spare, full - std::min(keeper.stamina, full));
    spend_stamina(sim, enemy, taken);
    gain_stamina(sim, keeper, taken);
}

}  // namespace

// The keeper takes the health and stamina that it lacks from one enemy after another.
void darken_face(Sim& sim, Fighter& keeper) {
    const auto rooms = qv_cube::rooms_on_face(sim.cube, qv_cube::face_of(sim.cube, keeper.room));
    lay(*sim.laid, Eclipse{.rooms = rooms, .end = keeper.ultimate.until, .owner = keeper.number});
    std::int32_t lacking = keeper.full_health - keeper.health;
    for (const FighterId enemy : enemies_in(sim, keeper, rooms)) {
        lacking -= drink_health(sim, keeper, sim.fighters[enemy], lacking);
        drink_stamina(sim, keeper, sim.fighters[enemy]);
    }
}

void keep_dark(Sim& sim, Fighter& keeper, Tick) {
    RoomSet dark;
    for (const auto& eclipse : sim.laid->eclipses)
        if (eclipse.owner == keeper.number) dark |= eclipse.rooms;
    for (const FighterId enemy : enemies_in(sim, keeper, dark)) hurt_each_second(sim, keeper, enemy);
    if (dark.has(keeper.room))
        put_effect(sim, keeper.number, keeper.number, EffectKind::shot_power, ultimate_of(sim, keeper).shot_factor,
                   renewed);
}

}  // namespace qv_sim::game
