#include "qv_sim/mode/tutorial.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/cube_drive.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/mode/furnishing.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::mode {

namespace {

const config::CourseConfig& course_of(const config::Config& config) { return *config.modes.tutorial.course; }

const config::Chapter& chapter_of(const Sim& sim) {
    return course_of(*sim.config).chapters[sim.mode->lessons->chapter];
}

// What happens when a step begins.
struct ActionRunner {
    Sim& sim;
    Lessons& lessons = *sim.mode->lessons;

    Room room(const config::RoomRef& ref) const { return lessons.rooms[slot_of(ref)]; }

    void operator()(const config::action::Mannequin& mannequin) {
        const auto number = FighterId(mannequin.who + 1);
        auto& fighter = sim.fighters[number];
        lessons.shooters[number] = {.script = mannequin.script, .active = true};
        if (mannequin.mark) std::erase(lessons.killed, *mannequin.mark);
        const Stand stand{mannequin.at, mannequin.facing};
        if (fighter.in_play) {
            fighter.mark = mannequin.mark;
            sim.relocations.push_back({number, room(mannequin.room), stand});
            return;
        }
        sim.respawns.push_back({.fighter = number,
                                .room = room(mannequin.room),
                                .stand = stand,
                                .conduct = Conduct::scripted,
                                .mark = mannequin.mark});
    }
    void operator()(const config::action::Withdraw& withdraw) {
        lessons.orders.push_back({LessonOrderKind::withdraw, FighterId(withdraw.who + 1)});
    }
    void operator()(const config::action::Order& order) { lessons.shooters[order.who + 1u].script = order.script; }
    void operator()(const config::action::TwistNow& twist) {
        const Tick free_from = std::max(sim.calendar->busy_until, qv_base::add_ticks(sim.tick, 1));
        game::order_now(sim, qv_cube::geometry(sim.cube.size).moves[twist.move], free_from);
    }
    void operator()(const config::action::Darken& darken) {
        const Tick next = qv_base::add_ticks(sim.tick, 1);
        const auto step = static_cast<std::uint8_t>(sim.darkened + sim.calendar->blackouts.size() + 1);
        sim.calendar->blackouts.push_back({step, {room(darken.room)}, next, next, next});
    }
    void operator()(const config::action::AllowUlts& allow) { lessons.allow_ultimates = allow.allowed; }
    void operator()(const config::action::AllowAbilities& allow) { lessons.allow_abilities = allow.allowed; }
    void operator()(const config::action::Give& give) {
        lessons.orders.push_back({LessonOrderKind::give_ability, 0, give.ability});
    }
    void operator()(const config::action::FillUlt&) { lessons.orders.push_back({LessonOrderKind::fill_ultimate, 0}); }
    void operator()(const config::action::Goal& goal) {
        lessons.goal = LessonGoal{room(goal.room), goal.at, course_of(*sim.config).goal_radius};
    }
    void operator()(const config::action::Item& item) {
        const auto kind = config::kind_of(item.item);
        const bool is_firearm = kind < config::ItemKind::Medkit;
        const std::uint32_t amount = is_firearm ? item.rounds : kind == config::ItemKind::Grenade ? 1 : 0;
        sim.drop_orders.push_back(PutItem{.room = room(item.room),
                                          .kind = kind,
                                          .amount = amount,
                                          .from = arena::floor_point(site(sim), room(item.room), item.at)});
    }
};

void begin_step(Sim& sim, const config::Step& step) {
    sim.mode->lessons->step_began = sim.tick;
    for (const auto& action : step.start) std::visit(ActionRunner{sim}, action);
    game::show_text_line(sim, LineSlot::lesson, step.text);
    if (const auto* after = std::get_if<config::done::After>(&step.done))
        game::set_timer(sim, lesson_timer, qv_base::add_ticks(sim.tick, after->time));
}

void complete_chapter(Sim& sim) {
    sim.mode->lessons->chapter_done = true;
    game::show_text_line(sim, LineSlot::lesson, "Chapter complete");
    decide(sim, Decision::time);
}

// Whether a step waits for the death of a mannequin that is already dead.
bool is_met_before(const Sim& sim, const config::Step& step) {
    const auto* killed = std::get_if<config::done::Killed>(&step.done);
    return killed && std::ranges::count(sim.mode->lessons->killed, killed->mark) > 0;
}

}  // namespace

const config::Chapter& chapter_of(const MatchSetup& setup) {
    const auto& chapters = course_of(*setup.config).chapters;
    qv_base::invariant(setup.chapter < chapters.size(), "the course has the chapter");
    return chapters[setup.chapter];
}

config::Race student_race(const MatchSetup& setup) { return chapter_of(setup).race.value_or(setup.player); }

std::vector<config::Race> tutorial_races(const MatchSetup& setup) {
    std::vector<config::Race> races = chapter_of(setup).mannequins;
    races.insert(races.begin(), student_race(setup));
    return races;
}

LessonRooms lesson_rooms(Room start) {
    LessonRooms rooms{start};
    std::size_t seam = 1, ridge = 3;
    for (const auto& next : qv_cube::neighbours(qv_cube::Cube{}, start))
        rooms[next.border == qv_cube::Border::seam ? seam++ : ridge++] = next.room;
    return rooms;
}

std::size_t slot_of(const config::RoomRef& room) {
    if (const auto* seam = std::get_if<config::SeamRoom>(&room)) return 1u + seam->index;
    if (const auto* ridge = std::get_if<config::RidgeRoom>(&room)) return 3u + ridge->index;
    return 0;
}

const config::Step* current_step(const Sim& sim) {
    const auto& lessons = sim.mode->lessons;
    if (!lessons) return nullptr;
    const auto& steps = chapter_of(sim).steps;
    return lessons->step < steps.size() ? &steps[lessons->step] : nullptr;
}

void advance_lesson(Sim& sim) {
    auto& lessons = *sim.mode->lessons;
    while (current_step(sim)) {
        std::erase_if(sim.timers, [](const Timer& timer) { return timer.number == lesson_timer; });
        lessons.goal.reset();
        ++lessons.step;
        const auto* step = current_step(sim);
        if (!step) return complete_chapter(sim);
        begin_step(sim, *step);
        if (!is_met_before(sim, *step)) return;
    }
}

namespace {

void set_up_tutorial(Sim& sim) {
    set_up_default(sim);
    auto& lessons = *sim.mode->lessons;
    lessons.rooms = lesson_rooms(home_rooms(sim, sim.fighters[0].race).front());
    lessons.shooters.resize(sim.fighters.size());
    lessons.student.room = lessons.rooms[0];
    const auto& seeded = chapter_of(sim).seeded;
    for (std::size_t slot = 0; slot < lessons.rooms.size(); ++slot)
        if (std::ranges::count(seeded, slot, slot_of) == 0) remove_core(sim, lessons.rooms[slot]);
    // If the chapter begins at a later step, everything is set up as the earlier ones would have left it.
    const auto& steps = chapter_of(sim).steps;
    for (std::size_t i = 0; i < lessons.step && i < steps.size(); ++i)
        for (const auto& action : steps[i].start) std::visit(ActionRunner{sim}, action);
    lessons.goal.reset();
    if (const auto* step = current_step(sim)) begin_step(sim, *step);
}

RespawnOrder student_spawn(const Sim& sim) {
    const auto& chapter = chapter_of(sim);
    const auto start = home_rooms(sim, sim.fighters[0].race).front();
    return {.fighter = 0, .room = start, .stand = Stand{chapter.player.at, chapter.player.facing}};
}

// Whether the step asks the student to turn the Cube.
bool awaits_turn(const Sim& sim) {
    const auto* step = current_step(sim);
    if (!step) return false;
    if (std::holds_alternative<config::done::TwistDone>(step->done)) return true;
    const auto* used = std::get_if<config::done::AbilityUsed>(&step->done);
    return used && used->ability.value_or(config::Ability::WorldTwist) == config::Ability::WorldTwist;
}

}  // namespace

const Rules tutorial_rules = {
    .plan =
        [](const MatchSetup& setup, Mode& mode) {
            mode.player = student_race(setup);
            mode.lessons = Lessons{.chapter = setup.chapter, .step = setup.step};
        },
    .set_up = set_up_tutorial,
    .first_spawn = [](const Sim& sim, FighterId fighter, Room) -> std::optional<RespawnOrder> {
        if (fighter != 0) return std::nullopt;
        return student_spawn(sim);
    },
    .allows_turn = [](const Sim& sim, qv_cube::Move, Tick) -> TurnAnswer {
        if (!awaits_turn(sim)) return std::unexpected(game::TurnRefusal::not_here);
        if (!sim.mode->lessons->allow_abilities) return std::unexpected(game::TurnRefusal::no_ability);
        return game::TurnPlan{};
    },
    .on_death =
        [](Sim& sim, FighterId fighter, FighterId) {
            if (fighter == 0) respawn_later(sim, fighter);
        },
    .on_respawn = [](Sim& sim, FighterId) { sim.respawns.push_back(student_spawn(sim)); },
};

}  // namespace qv_sim::mode
