#include "qv_game/settings/levels.hpp"

#include <array>
#include <fmt/format.h>
#include <span>

#include "qv_game/words.hpp"

namespace qv_game {

namespace {

struct Row {
    std::string_view title;
    std::uint8_t Levels::*level;
    std::vector<std::string_view> values;  // keys of words, or the texts themselves
};

const Row& rule_of(SettingsRow row) {
    static const std::array<Row, value_row_count> rows{{
        {"set.row.preset", nullptr, {"set.low", "set.medium", "set.high", "set.ultra", "set.custom"}},
        {"set.row.window", &Levels::window, {"set.windowed", "set.borderless", "set.fullscreen"}},
        {"set.row.frames", &Levels::frames, {"set.off", "set.vsync", "100", "75", "60", "30"}},
        {"set.row.fov", &Levels::fov, {"60°", "70°", "80°", "90°"}},
        {"set.row.aa", &Levels::smoothing, {"set.off", "FXAA", "MSAA 2×", "MSAA 4×"}},
        {"set.row.post", &Levels::post, {"set.off", "set.light", "set.full"}},
        {"set.row.lighting", &Levels::lighting, {"set.simple", "set.dynamic"}},
        {"set.row.shadows", &Levels::shadows, {"set.off", "set.shadows.low", "set.shadows.high"}},
        {"set.row.surfaces", &Levels::surfaces, {"set.plain", "set.shaders"}},
        {"set.row.fog", &Levels::fog, {"set.on", "set.off"}},
        {"set.row.fps", &Levels::show_fps, {"set.on", "set.off"}},
        {"set.row.camera", &Levels::camera, {"set.third", "set.first"}},
        {"set.mouse_sens", &Levels::sensitivity, std::vector<std::string_view>(31)},
        {"set.row.language", &Levels::language, {"English", "Русский"}},
    }};
    return rows[static_cast<std::size_t>(row)];
}

// What a preset sets, from Low to Ultra.
struct Picture {
    std::uint8_t surfaces, post, shadows, smoothing;
};
constexpr std::array<Picture, 4> presets{{{0, 1, 0, 0}, {1, 1, 0, 1}, {1, 2, 1, 1}, {1, 2, 2, 3}}};

void set_picture(Levels& levels, const Picture& picture) {
    levels.lighting = levels.fog = 1;
    levels.surfaces = picture.surfaces;
    levels.post = picture.post;
    levels.shadows = picture.shadows;
    levels.smoothing = picture.smoothing;
}

std::uint8_t preset_of(const Levels& levels) {
    for (std::uint8_t i = 0; i < presets.size(); ++i) {
        Levels with = levels;
        set_picture(with, presets[i]);
        if (with == levels) return i;
    }
    return custom_preset;
}

}  // namespace

std::string_view title_key(SettingsRow row) {
    if (row == SettingsRow::reset) return "set.row.reset";
    return row == SettingsRow::back ? "set.row.back" : rule_of(row).title;
}

std::vector<std::string> value_texts(SettingsRow row) {
    std::vector<std::string> texts;
    if (row >= SettingsRow::reset) return texts;
    for (const std::string_view value : rule_of(row).values)
        texts.push_back(row == SettingsRow::sensitivity
                            ? fmt::format("{:.2f}×", 0.5 + 0.05 * static_cast<double>(texts.size()))
                            : std::string(words(value)));
    return texts;
}

std::uint8_t value_of(const Levels& levels, SettingsRow row) {
    if (row == SettingsRow::preset) return preset_of(levels);
    if (row == SettingsRow::language && levels.language > 1) return static_cast<std::uint8_t>(spoken());
    return row >= SettingsRow::reset ? std::uint8_t{0} : levels.*rule_of(row).level;
}

bool choose(Levels& levels, SettingsRow row, std::uint8_t value) {
    if (row >= SettingsRow::reset || value >= rule_of(row).values.size()) return false;
    if (row != SettingsRow::preset) return levels.*rule_of(row).level = value, true;
    if (value == custom_preset) return false;
    set_picture(levels, presets[value]);
    return true;
}

Levels usual_levels(Preset preset) {
    Levels levels;
    set_picture(levels, presets[static_cast<std::size_t>(preset)]);
    return levels;
}

std::uint32_t frame_limit(const Levels& levels) {
    constexpr std::array<std::uint32_t, 6> limits{0, 0, 100, 75, 60, 30};
    return limits[levels.frames];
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
