#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/game/abilities.hpp"
#include "qv_sim/game/actions.hpp"
#include "qv_sim/game/bullets.hpp"
#include "qv_sim/game/calendar.hpp"
#include "qv_sim/game/combat.hpp"
#include "qv_sim/game/commands.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/deaths.hpp"
#include "qv_sim/game/fallen.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/hazards.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/game/places.hpp"
#include "qv_sim/game/rewind.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/waves.hpp"
#include "qv_sim/mode/tutor.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::sim {

namespace {

void advance_clock(Sim& sim, TickContext&) {
    qv_base::invariant(sim.tick != qv_base::never, "tick counter overflow");
    ++sim.tick;
}

void clear_tick_lists(Sim& sim, TickContext& tick) {
    tick.first_event = sim.events.size();
    tick.first_new_bullet = sim.bullets.size();
    sim.hits.clear();
    sim.heard.clear();
    sim.beams.clear();
    sim.changed_rooms = sim.moved_between_ticks;
    sim.moved_between_ticks = {};
}

// How much of a phase a client's copy of the match runs.
enum class ReplicaShare : unsigned char {
    all,
    part,  // see the comment beside the phase; its function asks TickContext::is_replica()
    none,
};
using enum ReplicaShare;

struct Phase {
    void (*run)(Sim&, TickContext&);
    ReplicaShare replica = none;
};

// A tick is this list, run in order. The order decides matches: who shoots first, what a fighter can still do in the
// tick in which it dies.
// clang-format off
constexpr Phase phases[] = {
    {advance_clock, all},
    {clear_tick_lists, all},
    {game::expire_laid, all},
    {game::run_calendar, all},
    {game::end_player_turn, all},
    {game::clamp_lags},
    {game::take_commands, part},      // its own fighter
    {game::spawn_guardians},
    {game::expire_abilities, all},
    {game::run_actions, part},        // its own fighter, and all grenade hands
    {game::think_guardians},
    {game::move_fighters, part},      // its own fighter, and all rooms
    {game::walk_guardians},
    {game::tick_ground, part},        // its own fighter, but for jumps
    {game::run_helpers},
    {game::run_attacks, part},        // its own fighter
    {game::run_guardian_attacks},
    {game::fly_bullets, part},        // the flight, no hits
    {game::fly_grenades, part},       // the flight and its own blasts, no harm
    {game::run_ultimates},
    {game::run_hazards},
    {game::apply_damage, part},       // the queue is emptied
    {game::wound_guardians},
    {game::tick_items},
    {game::settle_deaths},
    {game::wave_hands, part},         // its own fighter
    {game::remove_helpers},
    {game::tend_fallen},
    {game::remove_dead_guardians},
    {game::carry_out_drops},
    {game::update_places, all},
    {mode::watch_student},
    {game::run_schedule, part},       // the forecast and the twists
    {mode::carry_out_lesson},
    {game::store_poses},
};
// clang-format on

}  // namespace

const Results* Sim::step(std::span<const Command> given) {
    if (given.size() < fighters.size())
        qv_base::invariant_broken(fmt::format(
            "Sim::step needs one command per fighter: got {} commands for {} fighters", given.size(), fighters.size()));
    if (results) return results.get();

    const auto ours = given.first(fighters.size());
    commands.assign(ours.begin(), ours.end());
    TickContext context;
    for (const auto& phase : phases) phase.run(*this, context);
    return results.get();
}

void Sim::step_replica(FighterId own, const Command& command) {
    if (own >= fighters.size()) qv_base::invariant_broken(fmt::format("Sim::step_replica: no fighter {}", own));
    if (results) return;

    commands.assign(fighters.size(), Command{});
    commands[own] = command;
    TickContext context{.own = own};
    for (const auto& phase : phases)
        if (phase.replica != none) phase.run(*this, context);
}

}  // namespace qv_sim::sim
