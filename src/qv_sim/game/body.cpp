#include "qv_sim/game/body.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

float body_height(const Sim& sim, bool crouched) {
    const auto& config = sim.config->fighter;
    return crouched ? config.crouch_height : config.capsule_height;
}

float eye_height(const Sim& sim, bool crouched) {
    const auto& config = sim.config->fighter;
    return crouched ? config.crouch_eye_height : config.eye_height;
}

Vec3 eyes(const Sim& sim, const Fighter& fighter) {
    return fighter.motion.position + fighter.motion.up * eye_height(sim, fighter.crouched);
}

Vec3 middle(const Sim& sim, const Fighter& fighter) {
    return fighter.motion.position + fighter.motion.up * (body_height(sim, fighter.crouched) / 2);
}

arena::Body body(const Sim& sim, const Fighter& fighter) {
    return {sim.config->fighter.capsule_radius, body_height(sim, fighter.crouched)};
}

}  // namespace qv_sim::game
