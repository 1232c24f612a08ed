#include "qv_sim/state/fits.hpp"

#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/training.hpp"
#include "qv_sim/sim/sim_fields.hpp"
#include "qv_sim/state/soundness.hpp"

namespace qv_sim::state {
namespace {

constexpr float unit_slack = 0.01f;

bool is_complete(const Sim& saved) {
    return saved.calendar && saved.mode && saved.laid && saved.guardians && saved.biomes;
}

bool is_same_fighter(const Fighter& a, const Fighter& b) {
    return a.number == b.number && a.race == b.race && a.team == b.team && a.full_health == b.full_health;
}

bool is_same_match(const Sim& sim, const Sim& saved) {
    return saved.seed == sim.seed && saved.cube.size == sim.cube.size && saved.mode->kind == sim.mode->kind &&
           saved.mode->player == sim.mode->player && saved.team_size == sim.team_size &&
           std::ranges::equal(saved.fighters, sim.fighters, is_same_fighter);
}

bool is_valid_cube(const qv_cube::Cube& cube) {
    return qv_cube::cube_from_orientations(cube.size, cube.blocks()) == cube;
}

// Lists by fighter and by room.
bool has_all_entries(const Sim& sim, const Sim& saved) {
    const auto fighters = saved.fighters.size();
    const auto& biomes = *saved.biomes;
    return saved.laid->factors.size() == fighters && saved.laid->drain_rests.size() == fighters &&
           biomes.garden.size() == fighters && biomes.labyrinth.size() == fighters &&
           biomes.radiation.exposures.size() == fighters && biomes.radiation.geiger.size() == fighters &&
           biomes.radiation.cores == sim.biomes->radiation.cores;
}

bool is_unit(Vec3 direction) { return std::abs(length(direction) - 1) < unit_slack; }
bool is_valid_motion(const movement::Motion& motion) { return is_unit(motion.up) && is_unit(motion.facing); }

bool is_firearm(config::Weapon weapon) { return weapon != config::Weapon::Sword; }

bool has_valid_things(const Sim& saved) {
    return std::ranges::all_of(saved.bullets, is_firearm, &Bullet::weapon) &&
           std::ranges::all_of(saved.shot_orders, is_firearm, &ShotOrder::weapon) &&
           std::ranges::is_sorted(saved.items, std::less_equal{}, &Item::number) &&
           std::ranges::all_of(saved.guardians->all, is_valid_motion, &Guardian::motion) &&
           std::ranges::all_of(saved.laid->helpers, is_valid_motion, &Helper::motion);
}

// No timer is overdue. Returns are timers whose number is a fighter's, or that of the training's guardian.
bool has_valid_timers(const Sim& saved) {
    const auto is_ahead = [&](const Timer& timer) { return timer.due >= saved.tick; };
    const bool training = saved.mode->kind == config::GameMode::Training;
    const auto is_known = [&](const Timer& timer) {
        return timer.number < saved.fighters.size() || (training && timer.number == mode::training_guardian);
    };
    return std::ranges::all_of(saved.timers, is_ahead) && std::ranges::all_of(saved.returns, is_ahead) &&
           std::ranges::all_of(saved.returns, is_known);
}

bool has_valid_lessons(const Sim& sim, const Sim& saved) {
    const auto& lessons = saved.mode->lessons;
    if (!lessons) return !sim.mode->lessons;
    return sim.mode->lessons && lessons->chapter < sim.config->modes.tutorial.course->chapters.size() &&
           lessons->shooters.size() == sim.mode->lessons->shooters.size();
}

// How fast the Cube turns is fixed by the game mode; how far its programme has come may differ.
bool has_valid_schedule(const Sim& sim, const Sim& saved) {
    const auto& plan = saved.mode->plan;
    const auto& drive = saved.mode->drive;
    auto same_pace = sim.mode->drive;
    same_pace.next = drive.next;
    same_pace.last = drive.last;
    same_pace.before_last = drive.before_last;
    return drive == same_pace && drive.next <= plan.scramble.size() + plan.solve.size();
}

}  // namespace

// The dead have dropped what they held, and the fallen live on a reserve that may exceed their full health.
bool is_valid_fighter(const Fighter& fighter) {
    const auto* gun = fighter.gun(fighter.in_hand);
    return is_valid_motion(fighter.motion) && (fighter.fall || fighter.health <= fighter.full_health) &&
           (!fighter.in_play || (fighter.health > 0 && (!gun || *gun)));
}

bool fits(const Sim& sim, const Sim& saved) {
    return is_complete(saved) && is_same_match(sim, saved) && is_valid_cube(saved.cube) &&
           is_valid(limits_of(sim), saved) && has_all_entries(sim, saved) &&
           std::ranges::all_of(saved.fighters, is_valid_fighter) && has_valid_things(saved) &&
           has_valid_timers(saved) && has_valid_schedule(sim, saved) && has_valid_lessons(sim, saved);
}

}  // namespace qv_sim::state
