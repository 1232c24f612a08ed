#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutor.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::mode {

namespace {

Vec3 towards(Vec3 from, Vec3 to) { return geom::normalised(to - from).value_or(Vec3{}); }

Vec3 aim(const Sim& sim, const Fighter& shooter, const Fighter& student) {
    const Vec3 from = game::eyes(sim, shooter), body = game::middle(sim, student);
    return towards(from, arena::line_clear(site(sim), arena::For::Sight, from, body) ? body : game::eyes(sim, student));
}

// Shooters of the tutorial never run out of rounds, and their shots do little damage.
void load(Sim& sim, Fighter& shooter) {
    if (auto* gun = shooter.gun(shooter.in_hand); gun && *gun && (*gun)->loaded == 0)
        (*gun)->loaded = game::firearm(sim, shooter.in_hand).magazine;
    const float power = static_cast<float>(sim.config->modes.tutorial.shot_damage) / 100;
    game::apply_effect(sim, shooter.number, shooter.number, EffectKind::shot_power, power, 1);
}

Command shooter_command(Sim& sim, Fighter& fighter, Shooter& shooter) {
    const auto& student = sim.fighters[0];
    if (!shooter.active || !fighter.is_alive() || !student.is_alive()) return {};
    if (shooter.script == config::Script::Stand) return {};
    const Vec3 way = towards(fighter.motion.position, student.motion.position);
    if (shooter.script == config::Script::BackToPlayer) return {.look = -way};

    const Tick pause = std::max(sim.config->modes.tutorial.shot_every.count, Tick{1});
    if (!shooter.sees_student) {
        shooter.next_shot = qv_base::add_ticks(sim.tick, pause);
        return {.look = way};
    }
    Command command{.look = aim(sim, fighter, student)};
    if (sim.tick < shooter.next_shot) return command;
    shooter.next_shot = qv_base::add_ticks(sim.tick, pause);
    load(sim, fighter);
    command.fire = true;
    return command;
}

}  // namespace

void write_scripted_commands(Sim& sim) {
    auto& lessons = sim.mode->lessons;
    for (auto& fighter : sim.fighters) {
        auto& command = sim.commands[fighter.number];
        if (fighter.conduct != Conduct::plays) command = {};
        if (!lessons) continue;
        if (fighter.conduct == Conduct::scripted)
            command = shooter_command(sim, fighter, lessons->shooters[fighter.number]);
        if (!lessons->allow_ultimates) command.ultimate = false;
        if (lessons->allow_abilities) continue;
        command.use_ability = false;
        command.ability.reset();
        command.twist.reset();
    }
}

}  // namespace qv_sim::mode
