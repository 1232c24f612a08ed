#include "qv_game/hud/readouts.hpp"

#include <fmt/format.h>

#include "engine/app/app.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_film/fragment.hpp"

namespace qv_game {

namespace {

bool shows_frame_rate(const ClientState& state) {
    return state.readouts.frame_rate || (!state.unattended() && state.settings().now().show_fps == 0);
}

}  // namespace

void count_frame(Readouts& readouts, const engine::ecs::View& world) {
    ++readouts.frames;
    readouts.seconds += std::chrono::duration<float>(world.get<engine::app::Clock>()->passed).count();
    if (readouts.seconds < 0.5f) return;
    const auto frames = static_cast<float>(readouts.frames);
    const auto backend = world.get<engine::scene::Canvas>()->device->card().backend;
    readouts.rate = fmt::format("{} · {:.0f} fps · {:.1f} ms", engine::gpu::name_of(backend), frames / readouts.seconds,
                                readouts.seconds * 1000 / frames);
    readouts.frames = 0;
    readouts.seconds = 0;
}

std::string frame_rate_of(const ClientState& state) { return shows_frame_rate(state) ? state.readouts.rate : ""; }

std::string film_text(const ClientState& state, const Scene& scene) {
    const qv_film::Sight sight{scene.eye.place.translation, engine::rotate(scene.eye.place.rotation, {0, 0, -1})};
    if (state.readouts.bots) return qv_film::view_fragment(scene.sim, scene.viewed, sight);
    return state.readouts.camera ? qv_film::camera_fragment(scene.sim, scene.viewed, sight) : "";
}

void toggle_fps_counter(ClientState& state) {
    state.settings().choose(SettingsRow::show_fps, shows_frame_rate(state) ? 1 : 0);
    state.readouts.frame_rate = false;
    state.menu.choices.keep();
}

}  // namespace qv_game
