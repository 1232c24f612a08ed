#include "qv_game/sound/player.hpp"

#include <algorithm>
#include <cstdio>

#include "engine/asset/library.hpp"
#include "qv_base/files.hpp"
#include "qv_base/log.hpp"
#include "qv_film/run.hpp"
#include "qv_film/sounds.hpp"
#include "qv_game/client_state.hpp"
#include "qv_game/sound/ears.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_game::sound {

namespace {

using engine::ecs::View;

constexpr qv_base::Log log{"qv_game::sound"};

engine::sound::Clip read_clip(const std::filesystem::path& path) {
    const auto file = qv_base::read_file(path);
    const auto bytes = file ? std::span(reinterpret_cast<const std::uint8_t*>(file->data()), file->size())
                            : std::span<const std::uint8_t>{};
    auto clip = engine::sound::read_ogg(bytes);
    if (clip) return std::move(*clip);
    log.warning("audio: {} stays silent: {}", path.string(), file ? clip.error() : file.error().message());
    return {};
}

// A match that an autopilot plays is silent, unless the command line sets a volume.
bool wants_device(const ClientState& state) {
    const cli::Args& args = state.launch.args;
    return !args.mute && (!args.autopilot || args.volume);
}

// A film is heard from its camera. A player hears what is around his fighter, even while he looks at the whole Cube.
Ears ears_in(const Battle& battle) {
    if (battle.film == nullptr && battle.eye.outside > 0) return ears_of(battle.now, battle.viewed());
    const engine::Transform& eye = battle.eye.place;
    return Ears::at(eye.translation, engine::rotate(eye.rotation, {0, 0, -1}), engine::rotate(eye.rotation, {0, 1, 0}),
                    battle.film != nullptr ? std::nullopt : std::optional(battle.viewed()));
}

void print(Model& model) {
    const std::vector<std::string> lines = model.take_lines();
    for (const std::string& line : lines) std::fputs((line + "\n").c_str(), stdout);
    if (!lines.empty()) std::fflush(stdout);  // so that a pipe gets them at once
}

}  // namespace

engine::sound::Voices load_voices(const std::filesystem::path& folder, const std::vector<Sound>& sounds) {
    std::vector<std::vector<engine::sound::Clip>> clips;
    for (const Sound& sound : sounds) {
        auto& variants = clips.emplace_back();
        for (const Variant& variant : sound.variants) variants.push_back(read_clip(folder / variant.file));
    }
    return engine::sound::Voices(std::move(clips));
}

void open_sound(ClientState& state, const View& view) {
    const cli::Args& args = state.launch.args;
    if (state.unattended()) return;
    const std::filesystem::path folder = view.get<engine::asset::Library>()->folder() / "audio";
    std::vector<Sound> sounds = load_manifest(folder, 60, qv_film::sound_names());
    Volumes volumes;
    if (args.volume) volumes.master = std::clamp(*args.volume, 0.0f, 1.0f);
    const bool on = wants_device(state);
    log.info("audio: {}{} (volume {:.2f})", on ? "sound on" : "sound off, the sound device is not opened",
             args.audio_log ? ", --audio-log" : "", volumes.master);
    Player& player = state.audio;
    if (on) player.loading = std::async(std::launch::async, [=] { return load_voices(folder, sounds); });
    player.model.emplace(std::move(sounds), volumes, 0, args.audio_log);
}

// After each tick of the match.
void hear_tick(ClientState& state, const View&) {
    Player& player = state.audio;
    if (!player.model) return;
    const Battle* battle = state.battle.get();
    const bool there = battle != nullptr && battle->sim() != nullptr;
    if (!there || (player.heard == battle && player.last == battle->sim()->tick))
        return player.model->pause(player.last.value_or(0));
    const Sim& sim = *battle->sim();
    if (player.heard != battle) {
        player.heard = battle;
        player.last.reset();
        player.model->reset(sim.seed, player.orders);
    }
    std::vector<Event> events;
    for (const TimedEvent& happened : battle->events)
        if (!player.last || happened.tick > *player.last) events.push_back(happened.event);
    player.last = sim.tick;
    player.model->step({.sim = sim,
                        .frame = battle->now,
                        .events = events,
                        .player = battle->player,
                        .viewed = battle->viewed(),
                        .ears = ears_in(*battle),
                        .muted = battle->backdrop || (battle->watching.fast && !sim.results),
                        .film = battle->film ? battle->film->film.get() : nullptr},
                       player.orders);
    print(*player.model);
}

// Plays everything that this frame has asked for.
void play_sounds(ClientState& state, const View&) {
    Player& player = state.audio;
    if (!player.model) return;
    if (state.battle == nullptr && player.heard != nullptr) {
        player.heard = nullptr;
        player.model->reset(0, player.orders);
    }
    for (const std::string_view sound : state.interface_sounds)
        player.model->play_interface(sound, player.last.value_or(0), player.orders);
    print(*player.model);
    if (player.loading.valid() && player.loading.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        player.output = std::make_unique<engine::sound::Output>(player.loading.get());
        player.orders.clear();
        player.model->repeat_loops(player.orders);
    }
    if (player.output) player.output->take(player.orders);
    player.orders.clear();
}

}  // namespace qv_game::sound
