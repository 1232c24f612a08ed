#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/mode/lessons.hpp"

namespace qv_sim::mode {

// clang-format off
QV_RECORD(Shooter, script, active, sees_student, next_shot)
QV_RECORD(LessonGoal, room, at, radius)
QV_RECORD(StudentSeen, room, crouched, grounded, running, in_sight, scan_end)
QV_NAMES(LessonOrderKind, "give_ability", "fill_ultimate", "withdraw")
QV_RECORD(LessonOrder, kind, fighter, ability)
QV_RECORD(Lessons, chapter, step, step_began, rooms, chapter_done, allow_ultimates, allow_abilities, shooters, goal,
          student, killed, wants_next, wants_skip, orders)
// clang-format on

}  // namespace qv_sim::mode
