#include "qv_sim/game/roots.hpp"

#include <algorithm>
#include <utility>

#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/reach.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

RootPoint root_point(Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float far = length(way);
    return {to, far > 0 ? way * (1 / far) : Vec2{1, 0}};
}

// The roots come into a room at the point that is nearest to the plant, and lead from there to everybody they hold.
Roots roots_in(const Sim& sim, const Fighter& plant, Room room, const FighterSet& held) {
    const auto here = site(sim);
    const auto under = [&](const Fighter& fighter) {
        const Vec3 place = arena::room_coords(here, room, fighter.motion.position);
        return Vec2{place.x, place.y};
    };
    const float side = sim.arena->config.room_flat_size;
    const Vec2 from = under(plant);
    const Vec2 start{std::clamp(from.x, 0.0f, side), std::clamp(from.y, 0.0f, side)};
    Roots roots{.owner = plant.number, .room = room, .end = plant.ultimate.until, .points = {root_point(from, start)}};
    for (const FighterId number : held)
        if (sim.fighters[number].room == room) roots.points.push_back(root_point(start, under(sim.fighters[number])));
    return roots;
}

}  // namespace

void grow_roots(Sim& sim, Fighter& plant) {
    const auto held = enemies_in_range(sim, plant);
    RoomSet rooms;
    for (const FighterId enemy : held) {
        apply_effect(sim, plant.number, enemy, EffectKind::rooted, 0, ultimate_of(sim, plant).time);
        rooms.add(sim.fighters[enemy].room);
    }
    for (const Room room : rooms) lay(*sim.laid, roots_in(sim, plant, room, held));
}

void hold_with_roots(Sim& sim, Fighter& plant, Tick elapsed) {
    const auto& rules = ultimate_of(sim, plant);
    FighterSet held;
    for (const auto& effect : sim.laid->effects)
        if (effect.source == plant.number && is_root(sim, effect)) held.add(effect.fighter);
    for (const FighterId number : held) {
        const auto& fighter = sim.fighters[number];
        if (fighter.race == config::Race::Geodes && fighter.ultimate.until != 0)
            remove_effects(sim, plant.number, number, EffectKind::rooted);  // nothing holds a Geode during its ultimate
        else if (is_due(elapsed, rules.period) && fighter.is_standing())
            hurt(sim, plant, number, hundredths(rules.damage));
    }
}

void wither_roots(Sim& sim) {
    FighterSet freed;
    std::erase_if(sim.laid->effects, [&](const Effect& effect) {
        if (!is_root(sim, effect) || sim.fighters[effect.source].ultimate.until != 0) return false;
        freed.add(effect.fighter);
        return true;
    });
    for (const FighterId fighter : freed) refresh_factors(*sim.laid, fighter);
}

bool is_root(const Sim& sim, const Effect& effect) {
    return effect.kind == EffectKind::rooted && effect.source != effect.fighter &&
           sim.fighters[effect.source].race == config::Race::Plants;
}

}  // namespace qv_sim::game
