#include "qv_sim/game/guardians.hpp"

#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

Guardian make_guardian(const Sim& sim, GuardianId number, Vec3 point, Vec3 facing) {
    Guardian guardian{.number = number};
    guardian.motion.position = guardian.home = point;
    guardian.motion.up = geom::up_at(sim.arena->shape, point);
    guardian.motion.facing = geom::frame_basis(guardian.motion.up, facing).forward;
    guardian.motion.grounded = guardian.motion.grounded_before = true;
    guardian.health = full_guardian_health(sim);
    guardian.stamina = sim.numbers->stamina->full;
    guardian.room = arena::room_under(site(sim), point);
    return guardian;
}

std::int32_t full_guardian_health(const Sim& sim) { return hundredths(sim.config->guardian.health); }

Guardian* find_guardian(Sim& sim, GuardianId number) {
    const auto found = std::ranges::find(sim.guardians->all, number, &Guardian::number);
    return found == sim.guardians->all.end() ? nullptr : &*found;
}

Vec3 middle(const Sim& sim, const Guardian& guardian) {
    return guardian.motion.position + guardian.motion.up * (sim.config->guardian.capsule_height / 2);
}

Vec3 eyes(const Sim& sim, const Guardian& guardian) {
    return guardian.motion.position + guardian.motion.up * sim.config->guardian.eye_height;
}

void reroute_guardians(Sim& sim) {
    const auto here = site(sim);
    for (auto& guardian : sim.guardians->all) {
        guardian.room = arena::room_under(here, guardian.motion.position);
        guardian.route.clear();
        guardian.goal_room.reset();
        if (guardian.state != GuardianState::rises) guardian.sense_in = 0;
    }
}

}  // namespace qv_sim::game
