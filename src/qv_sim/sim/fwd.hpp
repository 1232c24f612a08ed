#pragma once

#include "qv_sim/sim/ids.hpp"

// For headers that only pass a match along.
namespace qv_sim::config {
struct Config;
}
namespace qv_sim::arena {
struct Arena;
}
namespace qv_sim::mode {
struct Mode;
}

namespace qv_sim::sim {
struct Sim;
struct TickContext;

struct Biomes;
struct Bullet;
struct Calendar;
struct Cause;
struct Command;
struct Damage;
struct Effect;
struct Event;
struct Fighter;
struct Grenade;
struct Guardian;
struct Guardians;
struct Helper;
struct Laid;
struct Perception;
struct Results;
}  // namespace qv_sim::sim

// So that rules can use the records without `sim::`.
namespace qv_sim::game {
using namespace sim;
}
namespace qv_sim::mode {
using namespace sim;
}
namespace qv_sim::state {
using namespace sim;
}
