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

std::int32_t drain_health(Sim& sim, const Fighter& cultist, const Fighter& enemy, std::int32_t lacking) {
    const std::int32_t floor = scaled(enemy.full_health, ultimate_of(sim, cultist).keep_share);
    const std::int32_t taken = std::min(std::max(enemy.health - floor, 0), lacking);
    const bool gives = harm_factor(sim, enemy.number, by_ultimate(cultist.number)) > 0;
    if (taken <= 0 || !gives) return 0;
    sim.laid->drains.push_back({.target = enemy.number,
                                .source = cultist.number,
                                .amount = taken,
                                .floor = floor,
                                .from = eyes(sim, cultist)});
    return taken;
}

void drain_stamina(Sim& sim, Fighter& cultist, Fighter& enemy) {
    const auto full = sim.numbers->stamina->full;
    const auto floor =
        qv_base::saturate<std::uint32_t>(qv_base::round_half_away(double{ultimate_of(sim, cultist).keep_share} * full));
    const auto spare = enemy.stamina - std::min(enemy.stamina, floor);
    const auto taken = std::min(spare, full - std::min(cultist.stamina, full));
    spend_stamina(sim, enemy, taken);
    gain_stamina(sim, cultist, taken);
}

}  // namespace

// The cultist takes the health and stamina that it lacks from one enemy after another.
void darken_face(Sim& sim, Fighter& cultist) {
    const auto rooms = qv_cube::rooms_on_face(sim.cube, qv_cube::face_of(sim.cube, cultist.room));
    lay(*sim.laid, Eclipse{.rooms = rooms, .end = cultist.ultimate.until, .owner = cultist.number});
    std::int32_t lacking = cultist.full_health - cultist.health;
    for (const FighterId enemy : enemies_in(sim, cultist, rooms)) {
        lacking -= drain_health(sim, cultist, sim.fighters[enemy], lacking);
        drain_stamina(sim, cultist, sim.fighters[enemy]);
    }
}

void keep_dark(Sim& sim, Fighter& cultist, Tick) {
    RoomSet dark;
    for (const auto& eclipse : sim.laid->eclipses)
        if (eclipse.owner == cultist.number) dark |= eclipse.rooms;
    for (const FighterId enemy : enemies_in(sim, cultist, dark)) hurt_over_time(sim, cultist, enemy);
    if (dark.has(cultist.room))
        apply_effect(sim, cultist.number, cultist.number, EffectKind::shot_power, ultimate_of(sim, cultist).shot_factor,
                     renewed);
}

}  // namespace qv_sim::game
