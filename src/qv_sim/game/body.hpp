#pragma once

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Where a fighter's body is. The fallen are as low as the crouched.
float body_height(const Sim& sim, bool crouched);
float eye_height(const Sim& sim, bool crouched);
Vec3 eyes(const Sim& sim, const Fighter& fighter);
Vec3 middle(const Sim& sim, const Fighter& fighter);
arena::Body body(const Sim& sim, const Fighter& fighter);

}  // namespace qv_sim::game
