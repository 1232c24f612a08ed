#include "qv_game/menu/lessons.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/hints.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/tutorial.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

bool note(std::optional<TutorialProgress>& progress, const qv_sim::config::Chapter& chapter,
          const qv_sim::mode::Lessons& lessons) {
    TutorialProgress now = progress.value_or(TutorialProgress{});
    now.last = TutorialStop{chapter.id, lessons.step};
    if (lessons.chapter_done && std::ranges::count(now.done, chapter.id) == 0) now.done.push_back(chapter.id);
    if (progress == now) return false;
    progress = std::move(now);
    return true;
}

void put_lesson(qv_show::LessonView& lesson, const Battle& battle) {
    constexpr float flash = 40;  // ticks
    const qv_sim::sim::Sim& sim = *battle.sim();
    const auto* step = qv_sim::mode::current_step(sim);
    if (step == nullptr) return;
    namespace done = qv_sim::config::done;
    const bool waits = std::holds_alternative<done::Next>(step->done);
    const bool upright =
        std::holds_alternative<done::Sprinted>(step->done) || std::holds_alternative<done::Jumped>(step->done);
    if (upright && sim.fighters[battle.player].crouched) lesson.line.text = words("lesson.upright");
    if (waits) lesson.next = key_hint("Next", words("lesson.next"));
    lesson.hint = key_hint("Skip", words("lesson.skip"));
    if (battle.lesson.step > 0)
        lesson.fresh = std::max(1 - static_cast<float>(sim.tick - battle.lesson.since) / flash, 0.0f);
}

void follow_lessons(ClientState& state, const engine::ecs::View&) {
    if (state.unattended() || !state.battle || state.battle->backdrop) return;
    qv_match::Host* host = state.battle->host();
    if (host == nullptr || !host->sim.mode || !host->sim.mode->lessons) return;
    auto& lessons = *host->sim.mode->lessons;
    if (!host->sim.results && !state.menu.open()) {
        if (state.controls.take(Control::enter)) lessons.wants_next = true;
        if (state.controls.take(Control::skip)) lessons.wants_skip = true;
    }
    if (auto& seen = state.battle->lesson; seen.step != lessons.step) {
        seen = {lessons.step, host->sim.tick};
        state.interface_sounds.push_back(select_sound);
    }
    const auto& chapters = host->sim.config->modes.tutorial.course->chapters;
    if (note(state.settings().tutorial, chapters[lessons.chapter], lessons)) state.menu.choices.keep();
}

}  // namespace qv_game
