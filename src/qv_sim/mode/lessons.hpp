#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::config {
enum class Script : std::uint8_t;
}

namespace qv_sim::mode {

// A fighter that the tutorial controls.
struct Shooter {
    config::Script script{};
    bool active = false;
    bool sees_student = false;
    Tick next_shot = 0;

    friend constexpr bool operator==(const Shooter&, const Shooter&) = default;
};

struct LessonGoal {
    Room room = 0;
    Vec2 at;
    float radius = 0;

    friend constexpr bool operator==(const LessonGoal&, const LessonGoal&) = default;
};

// The student as it was a tick ago, to detect what it does.
struct StudentSeen {
    Room room = 0;
    bool crouched = false;
    bool grounded = false;
    bool running = false;
    bool in_sight = false;  // of a shooter
    Tick scan_end = 0;

    friend constexpr bool operator==(const StudentSeen&, const StudentSeen&) = default;
};

enum class LessonOrderKind : std::uint8_t { give_ability, fill_ultimate, withdraw };
struct LessonOrder {
    LessonOrderKind kind{};
    FighterId fighter = no_fighter;
    config::Ability ability{};

    friend constexpr bool operator==(const LessonOrder&, const LessonOrder&) = default;
};

// The tutorial's progress and what it watches. Fighter 0 is the student.
struct Lessons {
    std::uint16_t chapter = 0;
    std::uint16_t step = 0;
    Tick step_began = 0;
    std::array<Room, 5> rooms{};  // the start room, then its neighbours over seams and over ridges
    bool chapter_done = false;

    bool allow_ultimates = true;
    bool allow_abilities = true;
    std::vector<Shooter> shooters;  // by fighter
    std::optional<LessonGoal> goal;
    StudentSeen student;
    std::vector<std::uint32_t> killed;  // marks of the mannequins that are down
    bool wants_next = false;            // the student has read the step; written by the host
    bool wants_skip = false;            // … or wants to skip it
    std::vector<LessonOrder> orders;

    friend bool operator==(const Lessons&, const Lessons&) = default;
};

}  // namespace qv_sim::mode
