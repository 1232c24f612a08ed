#include "qv_sim/game/schedule.hpp"

#include <algorithm>
#include <utility>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/game/calendar.hpp"
#include "qv_sim/game/cube_drive.hpp"
#include "qv_sim/game/places.hpp"
#include "qv_sim/game/population.hpp"
#include "qv_sim/game/results.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

using qv_base::add_ticks;

namespace {

void set(std::vector<Timer>& timers, const Timer& timer) {
    std::erase_if(timers, [&](const Timer& other) { return other.number == timer.number; });
    timers.push_back(timer);
}

// Handlers may set timers, so the search starts over after each.
template <class Handle>
void run_timers(std::vector<Timer>& timers, Tick now, Handle handle) {
    for (;;) {
        const auto due = std::ranges::find_if(timers, [&](const Timer& timer) { return timer.due <= now; });
        if (due == timers.end()) return;
        const auto number = due->number;
        if (due->period == 0 || due->due == qv_base::never)
            timers.erase(due);
        else
            due->due = add_ticks(due->due, due->period);
        handle(number);
    }
}

// A decided match goes on for a moment, but its results no longer change.
void end_match(Sim& sim) {
    if (auto& decision = sim.mode->decision; decision && !sim.staged) {
        decision.reset();
        sim.staged = Box(StagedResults{make_results(sim), add_ticks(sim.tick, sim.config->flow.end_delay)});
    }
    if (!sim.staged || sim.tick < sim.staged->at) return;
    mode::rules_of(sim).show_end(sim, sim.staged->results);
    sim.results = Box(std::move(sim.staged->results));
    sim.staged.reset();
    sim.events.push_back(MatchEnded{sim.results->winner});
}

bool forecast_is_due(const Sim& sim) {
    const auto& calendar = *sim.calendar;
    return sim.tick >= calendar.forecast.due ||
           std::ranges::any_of(calendar.twists, [&](const Twist& twist) { return twist.announce == sim.tick; });
}

void respawn_and_relocate(Sim& sim, TickContext& tick) {
    if (sim.respawns.empty() && sim.relocations.empty()) return;
    for (const auto& order : sim.respawns)
        if (arm(sim, order)) sim.events.push_back(Respawned{order.fighter, sim.fighters[order.fighter].room});
    for (const auto& order : sim.relocations) {
        const auto here = site(sim);
        const Vec3 at = arena::floor_point(here, order.room, order.stand.at);
        const Vec3 look = arena::floor_point(here, order.room, order.stand.facing) - at;
        place(sim, order.fighter, at, look);
        sim.events.push_back(Placed{order.fighter, order.room, at, look});
    }
    sim.respawns.clear();
    sim.relocations.clear();
    update_places(sim, tick);
}

}  // namespace

void set_timer(Sim& sim, std::uint32_t number, Tick due, Tick period) { set(sim.timers, {number, due, period}); }
void schedule_respawn(Sim& sim, FighterId fighter, Tick due, Tick period) {
    set(sim.returns, {fighter.value, due, period});
}

void run_schedule(Sim& sim, TickContext& tick) {
    if (!tick.is_replica()) {
        run_timers(sim.timers, sim.tick, [&](std::uint32_t number) { mode::on_timer(sim, number); });
        run_timers(sim.returns, sim.tick,
                   [&](std::uint32_t number) { mode::rules_of(sim).on_respawn(sim, FighterId(number)); });
        end_match(sim);
        if (sim.results) return;
    }
    if (forecast_is_due(sim)) refresh_forecast(sim);
    schedule_twists(sim, add_ticks(sim.tick, 1));
    if (!tick.is_replica()) respawn_and_relocate(sim, tick);
}

}  // namespace qv_sim::game
