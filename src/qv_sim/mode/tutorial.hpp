#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/setup.hpp"

// A chapter of the course, step by step. Fighter 0 is the student, mannequin n of the chapter is fighter n + 1.
namespace qv_sim::mode {

// --- Before the match ---
const config::Chapter& chapter_of(const MatchSetup& setup);
config::Race student_race(const MatchSetup& setup);
std::vector<config::Race> tutorial_races(const MatchSetup& setup);

// The rooms that a chapter can name: the start room, its neighbours over seams, then over ridges.
using LessonRooms = std::array<Room, 5>;
LessonRooms lesson_rooms(Room start);
std::size_t slot_of(const config::RoomRef& room);

// --- In it ---
const config::Step* current_step(const Sim& sim);  // null when the chapter is complete
void advance_lesson(Sim& sim);

}  // namespace qv_sim::mode
