#include "qv_sim/mode/tutor.hpp"

#include <algorithm>
#include <span>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/abilities.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/melee.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::mode {

namespace done = config::done;
using config::Ability;

namespace {

constexpr FighterId student = 0;
constexpr Tick read_time = config::ticks_per_second / 2;

bool sees(const Sim& sim, const Fighter& shooter, const Fighter& seen) {
    const Vec3 eyes = game::eyes(sim, shooter), body = game::middle(sim, seen);
    const auto is_clear = [&](Vec3 point) { return arena::line_clear(site(sim), arena::For::Sight, eyes, point); };
    return distance(eyes, body) <= sim.config->perception.sight_range &&
           !game::concealed_from(sim, eyes, seen.number) && (is_clear(body) || is_clear(game::eyes(sim, seen)));
}

// Whether any shooter sees the student.
bool update_shooter_sight(Sim& sim) {
    bool seen = false;
    for (auto& fighter : sim.fighters) {
        auto& shooter = sim.mode->lessons->shooters[fighter.number];
        shooter.sees_student = false;
        const bool looks = fighter.conduct == Conduct::scripted && shooter.script == config::Script::Shoot;
        if (!looks || !shooter.active || !fighter.is_alive() || !sim.fighters[student].is_alive()) continue;
        shooter.sees_student = sees(sim, fighter, sim.fighters[student]);
        seen |= shooter.sees_student;
    }
    return seen;
}

StudentSeen observe_student(const Sim& sim, bool in_sight) {
    const auto& fighter = sim.fighters[student];
    const auto& config = sim.config->fighter;
    const auto& motion = fighter.motion;
    const Vec3 along_floor = motion.velocity - motion.up * dot(motion.velocity, motion.up);
    const float running = (config.walk_speed_factor + 1) / 2 * config.run_speed;
    return {.room = fighter.room,
            .crouched = fighter.crouched,
            .grounded = motion.grounded,
            .running = motion.grounded && length(along_floor) > running,
            .in_sight = in_sight,
            .scan_end = fighter.ability == Ability::Scan ? fighter.held.end : 0};
}

bool fits(const auto& wanted, const auto& deed) { return !wanted || *wanted == deed; }

// Whether what happened in this tick is what the step asks for.
struct StepCheck {
    const Sim& sim;
    std::span<const Event> events;
    StudentSeen before, now;
    bool stands = false;  // the step has run long enough for what the student already does to count

    template <class T>
    bool any(auto fits_event) const {
        return std::ranges::any_of(events, [&](const Event& event) {
            const auto* it = std::get_if<T>(&event);
            return it && fits_event(*it);
        });
    }
    template <class T>
    bool did() const {
        return any<T>([](const T& event) { return event.fighter == student; });
    }

    bool does(bool before_it, bool now_it) const { return now_it && (stands || !before_it); }

    bool operator()(const done::Next&) const { return sim.mode->lessons->wants_next; }
    bool operator()(const done::After&) const { return false; }  // lesson_timer ends this step
    bool operator()(const done::Killed& killed) const {
        return std::ranges::any_of(sim.mode->lessons->killed, [&](auto mark) { return mark == killed.mark; });
    }
    bool operator()(const done::Goal&) const {
        const auto& goal = sim.mode->lessons->goal;
        if (!goal || now.room != goal->room) return false;
        const Vec3 at = arena::room_coords(site(sim), goal->room, sim.fighters[student].motion.position);
        return length(Vec2{at.x, at.y} - goal->at) <= goal->radius;
    }
    bool operator()(const done::Crouched&) const { return does(before.crouched, now.crouched); }
    bool operator()(const done::Sprinted&) const { return does(before.running, now.running); }
    bool operator()(const done::Jumped&) const {
        const auto& motion = sim.fighters[student].motion;
        return before.grounded && !now.grounded && dot(motion.velocity, motion.up) > 0;
    }
    bool operator()(const done::Reloaded&) const { return did<Reloaded>(); }
    bool operator()(const done::GrenadeThrown&) const {
        return any<GrenadeThrown>([](const auto& it) { return it.fighter == student && it.velocity != Vec3{}; });
    }
    bool operator()(const done::UltStarted&) const { return did<UltimateStarted>(); }
    bool operator()(const done::TwistDone&) const {
        return any<TwistDone>([](const auto&) { return true; });
    }
    // Counts even if the shooter has died since. A dead student hides from nobody.
    bool operator()(const done::Hidden&) const {
        return sim.fighters[student].is_alive() && does(!before.in_sight, !now.in_sight);
    }
    bool operator()(const done::EnteredRoom& entered) const {
        if (now.room == before.room) return false;
        const bool over_ridge = qv_cube::face_of(sim.cube, now.room) != qv_cube::face_of(sim.cube, before.room);
        const bool other_block =
            qv_cube::block_of(sim.cube.size, now.room) != qv_cube::block_of(sim.cube.size, before.room);
        return fits(entered.over_ridge, over_ridge) && fits(entered.other_block, other_block);
    }
    bool operator()(const done::Fired& fired) const {
        return any<Shot>([&](const Shot& it) { return it.fighter == student && fits(fired.weapon, it.weapon); });
    }
    bool operator()(const done::Hit& hit) const {
        return any<Damaged>([&](const Damaged& it) {
            return it.cause.kind == CauseKind::weapon && it.cause.fighter == student && it.fighter != student &&
                   fits(hit.kind, it.cause.weapon) && fits(hit.headshot, it.head);
        });
    }
    bool operator()(const done::Struck& struck) const {
        return any<Damaged>([&](const Damaged& it) {
            return it.cause.kind == CauseKind::strike && it.cause.fighter == student && it.fighter != student &&
                   fits(struck.from_behind, is_behind(sim.fighters[it.fighter]));
        });
    }
    bool operator()(const done::WeaponSwitched& switched) const {
        return any<WeaponTaken>(
            [&](const WeaponTaken& it) { return it.fighter == student && fits(switched.weapon, it.weapon); });
    }
    bool operator()(const done::PickedUp& picked) const {
        return any<PickedUp>([&](const PickedUp& it) {
            return it.fighter == student && (!picked.item || config::kind_of(*picked.item) == it.kind);
        });
    }
    bool operator()(const done::AbilityUsed& used) const {
        const auto is = [&](Ability ability) { return fits(used.ability, ability); };
        return (is(Ability::Shield) && did<ShieldOpening>()) || (is(Ability::Heal) && did<AuraOn>()) ||
               (is(Ability::Ammo) && did<AmmoGiven>()) || (is(Ability::Eraser) && did<EraserPressed>()) ||
               (is(Ability::WorldTwist) && did<PlayerTwist>()) || (is(Ability::Scan) && now.scan_end > before.scan_end);
    }

    bool is_behind(const Fighter& other) const {
        return game::is_behind(other, sim.fighters[student].motion.position, sim.config->weapons.strike.back_cone);
    }
};

void carry_out(Sim& sim, const LessonOrder& order) {
    auto& fighter = sim.fighters[order.fighter];
    switch (order.kind) {
        case LessonOrderKind::give_ability:
            if (fighter.ability == order.ability) return;
            if (fighter.ability) game::interrupt_ability(sim, order.fighter, game::Interruption::replaced);
            fighter.ability = order.ability;
            return;
        case LessonOrderKind::fill_ultimate:
            if (fighter.ultimate.until != 0 || fighter.ultimate.charge >= game::full_bar(sim)) return;
            fighter.ultimate.charge = game::full_bar(sim);
            sim.events.push_back(BarFull{order.fighter});
            return;
        case LessonOrderKind::withdraw:
            if (!fighter.in_play) return;
            game::interrupt_ability(sim, order.fighter, game::Interruption::out_of_play);
            game::end_ultimate(sim, order.fighter);
            game::forget_fighter(*sim.laid, order.fighter);
            fighter.in_play = false;
            fighter.health = 0;
            fighter.crouched = false;
            fighter.motion.velocity = {};
            fighter.mark.reset();
            return;
    }
}

}  // namespace

void watch_student(Sim& sim, TickContext& tick) {
    if (!sim.mode->lessons || sim.fighters.empty()) return;
    auto& lessons = *sim.mode->lessons;
    const auto before = std::exchange(lessons.student, observe_student(sim, update_shooter_sight(sim)));
    if (const auto* step = current_step(sim)) {
        const bool stands = qv_base::ticks_between(lessons.step_began, sim.tick) >= read_time;
        const StepCheck met{sim, std::span(sim.events).subspan(tick.first_event), before, lessons.student, stands};
        if (lessons.wants_skip || std::visit(met, step->done)) advance_lesson(sim);
    }
    lessons.wants_next = lessons.wants_skip = false;
}

void carry_out_lesson(Sim& sim, TickContext& tick) {
    if (!sim.mode->lessons) return;
    auto& orders = sim.mode->lessons->orders;
    for (const auto& order : orders) carry_out(sim, order);
    orders.clear();
    game::carry_out_drops(sim, tick);  // what the new step puts on the floor
}

}  // namespace qv_sim::mode
