#include "qv_game/settings/levels.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <iterator>

#include "qv_base/table.hpp"
#include "qv_game/words.hpp"

namespace qv_game {

const SettingsRule& rule_of(SettingsRow row) {
    using enum SettingsTab;
    static const SettingsRule rules[] = {
        {.row = SettingsRow::preset,
         .word = "preset",
         .about = "набор",
         .tab = picture,
         .title = "set.row.preset",
         .values = {"set.low", "set.medium", "set.high", "set.ultra", "set.custom"},
         .hints = {"set.hint.preset", "set.hint.preset", "set.hint.preset", "set.hint.preset",
                   "set.hint.preset.custom"}},
        {.row = SettingsRow::window,
         .word = "window",
         .about = "окно",
         .tab = picture,
         .title = "set.row.window",
         .level = &Levels::window,
         .values = {"set.windowed", "set.borderless", "set.fullscreen"},
         .hints = {"set.hint.window"}},
        {.row = SettingsRow::frames,
         .word = "frames",
         .about = "кадры",
         .tab = screen,
         .title = "set.row.frames",
         .level = &Levels::frames,
         .values = {"set.off", "set.vsync", "100", "75", "60", "30"},
         .hints = {"set.hint.frames.off", "set.hint.frames.vsync", "set.hint.frames.limit"}},
        {.row = SettingsRow::fov,
         .word = "fov",
         .about = "поле зрения",
         .tab = screen,
         .title = "set.row.fov",
         .level = &Levels::fov,
         .values = {"60°", "70°", "80°", "90°"},
         .hints = {"set.hint.fov"}},
        {.row = SettingsRow::smoothing,
         .word = "aa",
         .about = "сглаживание",
         .tab = picture,
         .title = "set.row.aa",
         .level = &Levels::smoothing,
         .values = {"set.off", "FXAA", "MSAA 2×", "MSAA 4×"},
         .hints = {"set.hint.aa"}},
        {.row = SettingsRow::post,
         .word = "post",
         .about = "постобработка",
         .tab = picture,
         .title = "set.row.post",
         .level = &Levels::post,
         .values = {"set.off", "set.light", "set.full"},
         .hints = {"set.hint.post"}},
        {.row = SettingsRow::lighting,
         .word = "lighting",
         .about = "освещение",
         .tab = picture,
         .title = "set.row.lighting",
         .level = &Levels::lighting,
         .next_match = true,
         .values = {"set.simple", "set.dynamic"},
         .hints = {"set.hint.lighting.simple", "set.hint.lighting.dynamic"}},
        {.row = SettingsRow::shadows,
         .word = "shadows",
         .about = "тени",
         .tab = picture,
         .title = "set.row.shadows",
         .level = &Levels::shadows,
         .next_match = true,
         .values = {"set.off", "set.shadows.low", "set.shadows.high"},
         .hints = {"set.hint.shadows.off", "set.hint.shadows.low", "set.hint.shadows.high"}},
        {.row = SettingsRow::surfaces,
         .word = "surfaces",
         .about = "поверхности",
         .tab = picture,
         .title = "set.row.surfaces",
         .level = &Levels::surfaces,
         .next_match = true,
         .values = {"set.plain", "set.shaders"},
         .hints = {"set.hint.surfaces"}},
        {.row = SettingsRow::fog,
         .word = "fog",
         .about = "туман",
         .tab = picture,
         .title = "set.row.fog",
         .level = &Levels::fog,
         .next_match = true,
         .values = {"set.on", "set.off"},
         .hints = {"set.hint.fog"},
         .phone_hints = {"phone.set.hint.fog"}},
        {.row = SettingsRow::show_fps,
         .word = "fps",
         .about = "счётчик кадров",
         .tab = screen,
         .title = "set.row.fps",
         .level = &Levels::show_fps,
         .values = {"set.on", "set.off"},
         .hints = {"set.hint.fps"},
         .phone_hints = {"phone.set.hint.fps"}},
        {.row = SettingsRow::camera,
         .word = "camera",
         .about = "камера боя: вкладка Game",
         .tab = game,
         .title = "set.row.camera",
         .level = &Levels::camera,
         .values = {"set.third", "set.first"},
         .hints = {"set.hint.camera.third", "set.hint.camera.first"},
         .phone_hints = {"phone.set.hint.third", "phone.set.hint.first"}},
        {.row = SettingsRow::sensitivity,
         .word = "sensitivity",
         .about = "чувствительность обзора: вкладка Game",
         .tab = game,
         .title = "set.mouse_sens",
         .level = &Levels::sensitivity,
         .values = std::vector<std::string_view>(31),
         .hints = {"set.hint.sensitivity"},
         .phone_hints = {"phone.set.hint.sens"}},
        {.row = SettingsRow::language,
         .tab = game,
         .title = "set.row.language",
         .level = &Levels::language,
         .values = {"English", "Русский"},
         .hints = {"set.hint.language"}},
        {.row = SettingsRow::reset,
         .word = "reset",
         .about = "кнопка Reset to defaults",
         .title = "set.row.reset",
         .hints = {"set.hint.reset"}},
        {.row = SettingsRow::back,
         .word = "back",
         .about = "кнопка Back",
         .title = "set.row.back",
         .hints = {"set.hint.back"}},
        {.row = SettingsRow::controls, .title = "set.row.controls", .hints = {"set.hint.controls"}},
    };
    static_assert(std::size(rules) == settings_row_count, "every SettingsRow has its row in this table");
    return *std::ranges::find(rules, row, &SettingsRule::row);
}

namespace {

// What a preset sets, from Low to Ultra.
struct Picture {
    std::uint8_t surfaces, post, shadows, smoothing;
};
constexpr qv_base::Table<Preset, Picture> presets{{{0, 1, 0, 0}, {1, 1, 0, 1}, {1, 2, 1, 1}, {1, 2, 2, 3}}};

void set_picture(Levels& levels, const Picture& picture) {
    levels.lighting = levels.fog = 1;
    levels.surfaces = picture.surfaces;
    levels.post = picture.post;
    levels.shadows = picture.shadows;
    levels.smoothing = picture.smoothing;
}

std::uint8_t preset_of(const Levels& levels) {
    for (std::uint8_t i = 0; i < custom_preset; ++i) {
        Levels with = levels;
        set_picture(with, presets[static_cast<Preset>(i)]);
        if (with == levels) return i;
    }
    return custom_preset;
}

}  // namespace

std::vector<std::string> value_texts(SettingsRow row) {
    std::vector<std::string> texts;
    if (row >= SettingsRow::reset) return texts;
    for (const std::string_view value : rule_of(row).values)
        texts.push_back(row == SettingsRow::sensitivity
                            ? decimal_text(0.5 + 0.05 * static_cast<double>(texts.size()), 2) + "×"
                            : say(value));
    return texts;
}

std::uint8_t value_of(const Levels& levels, SettingsRow row) {
    if (row == SettingsRow::preset) return preset_of(levels);
    if (row == SettingsRow::language && levels.language > 1) return static_cast<std::uint8_t>(current_language());
    return row >= SettingsRow::reset ? std::uint8_t{0} : levels.*rule_of(row).level;
}

bool choose(Levels& levels, SettingsRow row, std::uint8_t value) {
    if (row >= SettingsRow::reset || value >= rule_of(row).values.size()) return false;
    if (row != SettingsRow::preset) return levels.*rule_of(row).level = value, true;
    if (value == custom_preset) return false;
    set_picture(levels, presets[static_cast<Preset>(value)]);
    return true;
}

Levels preset_levels(Preset preset) {
    Levels levels;
    set_picture(levels, presets[preset]);
    return levels;
}

bool is_set_by_presets(SettingsRow row) {
    const auto level = rule_of(row).level;
    if (level == nullptr) return false;
    constexpr std::uint8_t untouched = 255;
    Levels levels;
    levels.*level = untouched;
    set_picture(levels, presets[Preset::low]);
    return levels.*level != untouched;
}

bool uses_vsync(const Levels& levels) { return levels.frames == 1; }

std::uint32_t frame_limit(const Levels& levels) {
    constexpr std::array<std::uint32_t, 6> limits{0, 0, 100, 75, 60, 30};
    return limits[levels.frames];
}

double menu_limit(const Levels& levels, double screen_rate) {
    constexpr double enough = 60;
    if (uses_vsync(levels) && screen_rate > 0) {
        // Every frame has to stay for the same number of refreshes, or the menu would stutter.
        const double refreshes = std::round(screen_rate / enough);
        return refreshes > 1 ? screen_rate / refreshes : 0;
    }
    const std::uint32_t limit = frame_limit(levels);
    return limit == 0 ? enough : std::min<double>(limit, enough);
}

float look_speed(const Levels& levels) { return static_cast<float>(levels.sensitivity + 10) / 20; }

qv_show::Quality quality_of(const Levels& levels) {
    using engine::render::Smoothing;
    constexpr std::array smoothings{Smoothing::none, Smoothing::fxaa, Smoothing::msaa2, Smoothing::msaa4};
    return {.smoothing = smoothings[levels.smoothing],
            .post = static_cast<qv_show::Quality::Post>(levels.post),
            .shadows = levels.lighting ? static_cast<qv_show::Quality::Shadows>(levels.shadows)
                                       : qv_show::Quality::Shadows::off,
            .lamps = levels.lighting == 1,
            .living = levels.surfaces == 1,
            .fog = levels.fog == 0,
            .angle = engine::radians(60 + 10 * static_cast<float>(levels.fov))};
}

}  // namespace qv_game
