#include "qv_game/settings/applied.hpp"

#include <fmt/format.h>
#include <utility>

#include "brenic/graphics.hpp"
#include "brenic/run_files.hpp"
#include "engine/gpu/screen_clock.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/window/window.hpp"
#include "qv_base/files.hpp"
#include "qv_base/log.hpp"
#include "qv_game/battle/match_sky.hpp"
#include "qv_game/client_state.hpp"
#include "qv_match/names.hpp"

namespace qv_game {

namespace {

using engine::ecs::View;

constexpr qv_base::Log log{"qv_game::settings"}, decision{"decision"};

constexpr std::size_t index(SettingsRow row) { return static_cast<std::size_t>(row); }

void read_typed(const cli::Args& args, Settings& settings) {
    const auto type = [&](SettingsRow row, const auto& value) {
        if (value) settings.typed[index(row)] = static_cast<std::uint8_t>(*value);
    };
    type(SettingsRow::preset, args.graphics);
    type(SettingsRow::fog, args.fog);
    type(SettingsRow::frames, args.fps_limit);
    type(SettingsRow::language, args.lang);
    if (args.no_fps_limit) settings.typed[index(SettingsRow::frames)] = std::uint8_t{0};
    if (args.first_person) settings.typed[index(SettingsRow::camera)] = std::uint8_t{1};
}

// Applies options that aren't settings.
void apply_options(const cli::Args& args, const engine::gpu::Card& card, Quality& quality) {
    const bool spared = card.kind == engine::gpu::CardKind::processor && !args.poster;
    quality.full_effects = args.effects ? *args.effects == cli::Effects::full : !spared;
    quality.detailed_floors = args.grounds ? *args.grounds == cli::Grounds::detailed : !spared;
    quality.prop_models = args.props ? *args.props == cli::Props::models : !spared;
    quality.small_parts = spared ? 24 : 42;
    if (args.old_surfaces) quality.living = false;
    if (args.surfaces) quality.living = *args.surfaces == cli::Surfaces::shader;
    quality.old_light = args.old_light;
    if (args.old_light) {
        quality.lamps = quality.fog = false;
        quality.shadows = Quality::Shadows::off;
    }
    quality.wide_light = args.wide_light;
    // Lamps never move. If nothing else is lit dynamically, as on Low, their light is baked instead of computed in
    // every frame.
    const bool only_lamps = !quality.lamps || (!quality.living && quality.shadows == Quality::Shadows::off);
    const bool bakes = card.kind == engine::gpu::CardKind::processor ? !quality.detailed_floors : only_lamps;
    quality.baked_light = bakes && !args.poster && !args.old_light && !args.wide_light;
    quality.capsules = args.capsules;
    quality.forms = args.show_forms;
    if (args.scale) quality.scale = static_cast<float>(*args.scale) / 100;
    for (const cli::Probe& probe : args.probes)
        if (probe.change != nullptr) probe.change(quality);
}

// Logs the quality that results from the settings, the command line and the card.
void log_quality(const cli::Args& args, const engine::gpu::Card& card, const std::optional<Quality>& old,
                 const Quality& now) {
    const auto changed = [&](auto Quality::*part) { return !old || *old.*part != now.*part; };
    if (changed(&Quality::full_effects)) {
        const std::string_view effects = now.full_effects ? "full" : "basic";
        log.info("effects: {} set{}", effects, args.effects ? " (--effects)" : "");
        decision.info("effects set={}", effects);
    }
    if (changed(&Quality::shadows) || changed(&Quality::wide_light) || changed(&Quality::lamps)) {
        const auto rig = static_cast<int>(now.shadows);
        log.info("lighting: rig={} wide={} shadow_rooms={} haze={} sky_light={}", rig, now.wide_light, rig, rig > 0,
                 now.lamps ? lamplit_sky : even_sky);
    }
    if (!changed(&Quality::living)) return;
    const std::string_view way = now.living ? "by their shader" : "plain";
    const std::string_view forced = args.surfaces       ? *args.surfaces == cli::Surfaces::shader ? "shader" : "plain"
                                    : args.old_surfaces ? "plain"
                                                        : "no";
    log.info("surfaces: water and lava {} (fx {}, opengl {}, software {}, forced {})", way,
             now.post != Quality::Post::off, card.backend == engine::gpu::Backend::opengl,
             card.kind == engine::gpu::CardKind::processor, forced);
    log.info("surfaces: crystals {}", way);
    log.info("surfaces: mushrooms {}", way);
    for (const std::string_view surface : {"water-lava", "crystals", "grass", "glow"})
        decision.info("surfaces {}={}", surface, now.living ? "shader" : "plain");
}

void limit_frame_rate(const Levels& levels, bool in_menu, bool first, const View& view) {
    auto cap = view.write<brenic::FrameCap>();
    if (!cap) return;
    engine::gpu::Device& device = *view.get<engine::scene::Canvas>()->device;
    device.set_vsync(uses_vsync(levels));
    // A software renderer doesn't wait for the screen.
    const auto* window = view.get<engine::window::Window>();
    const bool waits = window != nullptr && device.card().kind != engine::gpu::CardKind::processor;
    const double limit =
        in_menu ? menu_limit(levels, waits ? engine::gpu::screen_rate(window->handle()) : 0) : frame_limit(levels);
    const bool changed = cap->edit().frames_per_second != limit;
    cap->edit().frames_per_second = limit;
    if (window == nullptr || !(changed || first)) return;
    log.info("gfx: frames: {}", limit > 0            ? fmt::format("{} a second", limit)
                                : uses_vsync(levels) ? "Vertical sync"
                                                     : "No limit");
}

std::string text_of(const Levels& levels, SettingsRow row) { return value_texts(row)[value_of(levels, row)]; }

// Logs which preset is used, who chose it, and which one suits the card.
void log_preset(const ClientState& state, const engine::gpu::Card& card, const Levels& levels) {
    constexpr std::string_view names[] = {"low", "medium", "high", "ultra", "custom"};
    const auto row = SettingsRow::preset;
    const std::string_view by = state.settings().typed[index(row)] ? "as typed"
                                : state.settings().levels          ? "as the settings say"
                                                                   : "as the card suggests";
    const CardPreset& suggested = state.settings().card;
    const std::string_view best = names[static_cast<std::size_t>(suggested.preset)];
    log.info("settings: graphics {}, {}; adapter=\"{}\" suggests {}: {}",
             levels == state.settings().usual() ? best : names[value_of(levels, row)], by, card.name, best,
             suggested.reason);
}

void log_changes(const std::optional<Levels>& old, const Levels& now) {
    const auto changed = [&](std::uint8_t Levels::*level) { return !old || *old.*level != now.*level; };
    if (changed(&Levels::camera)) log.info("settings: camera {}", text_of(now, SettingsRow::camera));
    if (changed(&Levels::post) || changed(&Levels::smoothing)) {
        constexpr std::string_view posts[] = {"off", "low", "high"};
        log.info("settings: post-processing {} anti-aliasing {}", posts[now.post],
                 text_of(now, SettingsRow::smoothing));
    }
    if (changed(&Levels::window)) log.info("settings: window {}", text_of(now, SettingsRow::window));
}

// The command line may name another settings file. Only the arrangement of the touch buttons is taken from it.
void load_touch(ClientState& state) {
    if (!state.launch.args.touch_layout) return;
    const std::filesystem::path& path = *state.launch.args.touch_layout;
    const auto text = qv_base::read_file(path);
    const auto other = text ? Settings::read(*text) : std::unexpected(text.error().message());
    if (other)
        state.settings().kept_touch = std::exchange(state.settings().touch, other->touch);
    else
        log.warning("settings: no touch layout from {}: {}", path.string(), other.error());
}

void load(ClientState& state, const engine::gpu::Card& card) {
    if (!state.unattended()) {
        const auto folder = state.menu.choices.folder = brenic::run_files::settings_folder("quarvel");
        if (folder) state.settings() = load_settings(*folder);
    }
    state.settings().card = card_preset(card);
    read_typed(state.launch.args, state.settings());
    // For this run alone, and only what a name may hold.
    if (std::string name = qv_match::clean_name(state.launch.args.net_name.value_or("")); !name.empty())
        state.settings().name = std::move(name);
}

}  // namespace

void apply_settings(ClientState& state, const View& view) {
    const engine::gpu::Card& card = view.get<engine::scene::Canvas>()->device->card();
    AppliedSettings& applied = state.applied;
    if (!applied.levels) {
        load(state, card);
        load_touch(state);
    }
    const bool in_menu = !state.is_playing();
    const Levels levels = state.settings().now();
    if (applied.levels == levels && applied.in_menu == in_menu) return;

    set_language(state.settings().language());
    limit_frame_rate(levels, in_menu, !applied.levels, view);
    if (!applied.levels || value_of(*applied.levels, SettingsRow::preset) != value_of(levels, SettingsRow::preset))
        log_preset(state, card, levels);
    log_changes(applied.levels, levels);
    const std::uint8_t window_before = applied.levels ? applied.levels->window : std::uint8_t{0};
    if (auto window = view.write<engine::window::Window>(); window && window_before != levels.window)
        window->unmarked().set_mode(static_cast<engine::window::Mode>(levels.window));
    if (state.battle && applied.levels && applied.levels->camera != levels.camera)
        state.battle->first_person = levels.camera == 1;
    const std::optional<Quality> old = applied.levels ? std::optional(state.quality) : std::nullopt;
    state.quality = quality_of(levels);
    apply_options(state.launch.args, card, state.quality);
    log_quality(state.launch.args, card, old, state.quality);
    engine::render::Renderer& renderer = *view.get<engine::scene::Canvas>()->renderer;
    renderer.set_anisotropy_limit(state.quality.post == Quality::Post::full ? 8 : 2);
    // A menu shows its fighters in light from several sides.
    renderer.set_joins_lamps(state.quality.baked_light && !in_menu);
    applied.look_speed = look_speed(levels);
    applied.levels = levels;
    applied.in_menu = in_menu;
}

}  // namespace qv_game
