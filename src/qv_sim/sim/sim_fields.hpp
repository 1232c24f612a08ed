#pragma once

#include "qv_base/fields.hpp"
#include "qv_cube/cube_fields.hpp"
#include "qv_sim/mode/mode_fields.hpp"
#include "qv_sim/sim/biomes_fields.hpp"
#include "qv_sim/sim/bullets_fields.hpp"
#include "qv_sim/sim/calendar_fields.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/grenades_fields.hpp"
#include "qv_sim/sim/guardian_fields.hpp"
#include "qv_sim/sim/items_fields.hpp"
#include "qv_sim/sim/laid_fields.hpp"
#include "qv_sim/sim/line_fields.hpp"
#include "qv_sim/sim/orders_fields.hpp"
#include "qv_sim/sim/results_fields.hpp"
#include "qv_sim/sim/sim.hpp"

// A box is to its reader what an optional is.
template <class T>
struct qv_base::Container<qv_sim::sim::Box<T>> {
    using Box = qv_sim::sim::Box<T>;
    static constexpr OptionalAccess access = {
        [](const void* box) -> const void* { return static_cast<const Box*>(box)->get(); },
        [](void* box) -> void* { return (*static_cast<Box*>(box) = Box(T{})).get(); },
        [](void* box) { static_cast<Box*>(box)->reset(); },
    };
    static consteval Type describe() {
        return {.kind = Kind::optional, .size = sizeof(Box), .element = &type_of<T>, .optional = &access};
    }
};

namespace qv_sim::sim {

// All that later ticks depend on: what a match is saved as, and what its digest covers.
// clang-format off
QV_RECORD(Sim, seed, team_size, undecided, tick, cube, lit, darkened, calendar, mode, timers, returns, respawns,
          relocations, lines, fighters, laid, guardians, biomes, bullets, shot_orders, flying, lying, grenades_due,
          items, item_timers, refills, drop_orders, next_shot, next_grenade, next_item, staged, results,
          moved_between_ticks)
// clang-format on

}  // namespace qv_sim::sim
