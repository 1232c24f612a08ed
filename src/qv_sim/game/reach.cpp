#include "qv_sim/game/reach.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

const config::RaceUltimate& ultimate_of(const Sim& sim, const Fighter& fighter) {
    return sim.config->races.race(fighter.race).ultimate;
}

FighterSet enemies_of(const Sim& sim, const Fighter& fighter) {
    FighterSet enemies;
    for (const auto& other : sim.fighters)
        if (other.is_standing() && are_enemies(sim, fighter.number, other.number)) enemies.add(other.number);
    return enemies;
}

FighterSet enemies_in_range(const Sim& sim, const Fighter& fighter) {
    const float radius = ultimate_of(sim, fighter).radius;
    FighterSet near;
    for (const FighterId enemy : enemies_of(sim, fighter)) {
        const Vec3 way = sim.fighters[enemy].motion.position - fighter.motion.position;
        if (dot(way, way) <= radius * radius) near.add(enemy);
    }
    return near;
}

FighterSet enemies_in(const Sim& sim, const Fighter& fighter, const RoomSet& rooms) {
    FighterSet inside;
    for (const FighterId enemy : enemies_of(sim, fighter))
        if (rooms.has(sim.fighters[enemy].room)) inside.add(enemy);
    return inside;
}

std::optional<FighterId> nearest_enemy(const Sim& sim, const Fighter& fighter) {
    std::optional<FighterId> nearest;
    float least = 0;
    for (const FighterId enemy : enemies_of(sim, fighter)) {
        const float away = distance(sim.fighters[enemy].motion.position, fighter.motion.position);
        if (nearest && !(away < least)) continue;
        nearest = enemy;
        least = away;
    }
    return nearest;
}

void hurt(Sim& sim, const Fighter& fighter, FighterId target, std::int32_t amount) {
    if (amount <= 0) return;
    sim.damage.push_back(
        {.target = target, .amount = amount, .from = eyes(sim, fighter), .cause = by_ultimate(fighter.number)});
}

void hurt_over_time(Sim& sim, const Fighter& fighter, FighterId target) {
    hurt(sim, fighter, target, per_tick(ultimate_of(sim, fighter).damage, sim.laid->drain_rests[target]));
}

}  // namespace qv_sim::game
