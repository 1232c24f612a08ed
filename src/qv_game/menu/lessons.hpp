#pragma once

#include <string>

#include "engine/ecs/view.hpp"
#include "qv_game/settings/settings.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/mode/lessons.hpp"

namespace qv_game {

struct ClientState;

// Notes how far the student has come, and tells whether that is news.
bool note(std::optional<TutorialProgress>& progress, const qv_sim::config::Chapter& chapter,
          const qv_sim::mode::Lessons& lessons);

// The keys that lead on from this step.
std::string lesson_keys(const qv_sim::sim::Sim& sim);

// Every frame of a tutorial.
void follow_lessons(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
