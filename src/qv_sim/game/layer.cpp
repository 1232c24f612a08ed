#include "qv_sim/game/layer.hpp"

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/rewind.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

struct TurningLayer {
    const geom::Shape& shape;
    qv_cube::Move move;

    bool holds(Vec3 point) const { return geom::layer_at(shape, point[move.axis]) == move.layer; }

    template <class... Vectors>
    void carry(Vectors&... vectors) const {
        ((vectors = geom::turned(qv_cube::quarter_turn(move), vectors)), ...);
    }
    void carry(movement::Motion& motion) const { carry(motion.position, motion.velocity, motion.up, motion.facing); }
};

void carry_guardians(const TurningLayer& layer, Guardians& guardians) {
    for (auto& guardian : guardians.all) {
        if (layer.holds(guardian.home)) layer.carry(guardian.home);
        if (layer.holds(guardian.motion.position)) {
            layer.carry(guardian.motion);
            layer.carry(guardian.aim, guardian.charge_from);
        }
    }
}

void carry_laid(const TurningLayer& layer, const std::vector<Fighter>& fighters, const FighterSet& carried,
                Laid& laid) {
    for (auto& turret : laid.turrets)
        if (layer.holds(turret.point)) layer.carry(turret.point, turret.up);
    for (auto& charge : laid.charges)
        if (charge.owner < fighters.size() && carried.has(charge.owner)) layer.carry(charge.heading);
    for (auto& helper : laid.helpers)
        if (layer.holds(helper.motion.position)) layer.carry(helper.motion);
}

void carry_grenades(const TurningLayer& layer, std::vector<Grenade>& grenades) {
    for (auto& grenade : grenades) {
        if (!layer.holds(grenade.position)) continue;
        layer.carry(grenade.position, grenade.velocity);
        if (grenade.rest) layer.carry(grenade.rest->normal);
    }
}

// Shots that copies are about to fire from their own eyes.
void carry_shot_orders(const TurningLayer& layer, std::vector<ShotOrder>& orders) {
    for (auto& order : orders)
        if (order.from && layer.holds(*order.from)) layer.carry(*order.from);
}

// Past poses turn too, for lag compensation: no shot crosses the cut planes, so shooter and target turned together.
void carry_past(const TurningLayer& layer, std::vector<Pose>& poses) {
    for (auto& pose : poses)
        if (layer.holds(pose.motion.position)) layer.carry(pose.motion);
}

}  // namespace

void turn_layer_contents(Sim& sim, TickContext& tick, qv_cube::Move move) {
    const TurningLayer layer{sim.arena->shape, move};
    tick.committed = move;
    tick.carried = {};
    for (auto& fighter : sim.fighters) {
        if (!layer.holds(fighter.motion.position)) continue;
        tick.carried.add(fighter.number);
        layer.carry(fighter.motion);
        layer.carry(sim.biomes->labyrinth[fighter.number].heading);
    }
    carry_guardians(layer, *sim.guardians);
    carry_laid(layer, sim.fighters, tick.carried, *sim.laid);
    for (auto& bullet : sim.bullets)
        if (layer.holds(bullet.position)) layer.carry(bullet.position, bullet.direction, bullet.leg_from);
    carry_grenades(layer, sim.flying);
    carry_grenades(layer, sim.lying);
    for (auto& item : sim.items)
        if (layer.holds(item.point)) layer.carry(item.point);
    carry_shot_orders(layer, sim.shot_orders);
    carry_past(layer, sim.rewind->poses);
    sim.events.push_back(TwistDone{move});
}

}  // namespace qv_sim::game
