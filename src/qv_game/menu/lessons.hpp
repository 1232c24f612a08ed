#pragma once

#include "engine/ecs/view.hpp"
#include "qv_game/input/controls.hpp"
#include "qv_game/settings/settings.hpp"
#include "qv_show/hud/hud.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/mode/lessons.hpp"

namespace qv_game {

struct Battle;
struct ClientState;

// Records how far the student has got. Returns whether that has changed.
bool note(std::optional<TutorialProgress>& progress, const qv_sim::config::Chapter& chapter,
          const qv_sim::mode::Lessons& lessons);

// Fills in which keys lead on from this step, and how recently the one before it was done.
void put_lesson(qv_show::LessonView& lesson, const Battle& battle);

// Every frame of a tutorial.
void follow_lessons(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
