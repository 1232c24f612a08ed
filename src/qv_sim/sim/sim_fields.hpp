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

// Field lists treat a box as an optional.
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

// Everything that later ticks depend on: a match is saved as this, and its digest covers it. From `team_size` on, saved
// matches leave out what is empty, so new fields go in front of it.
// clang-format off
QV_RECORD(Sim, seed, tick, cube, lit, darkened, calendar, mode, fighters, items, next_item, refills, item_timers,
          undecided, bullets, flying, lying, next_grenade, results, guardians, timers, returns, respawns, relocations,
          lines, shot_orders, next_shot, grenades_due, moved_between_ticks, team_size, drop_orders, laid, staged, biomes,
          left_out(config), left_out(numbers), left_out(arena), left_out(damage), left_out(hits), left_out(heard),
          left_out(beams), left_out(commands), left_out(changed_rooms), left_out(events), left_out(rewind))
// clang-format on

}  // namespace qv_sim::sim
