#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "qv_base/count.hpp"
#include "qv_show/quality.hpp"

namespace qv_game {

// The chosen value of each row of the settings page, by its number. These are the defaults.
struct Levels {
    std::uint8_t window = 0;        // windowed, borderless, full screen
    std::uint8_t frames = 1;        // no limit, V-sync, then 100, 75, 60 and 30 a second
    std::uint8_t fov = 1;           // 60, 70, 80, 90 degrees
    std::uint8_t smoothing = 3;     // none, FXAA, 2 and 4 samples
    std::uint8_t post = 2;          // off, light, full
    std::uint8_t lighting = 1;      // simple, dynamic
    std::uint8_t shadows = 2;       // off, low, high
    std::uint8_t surfaces = 1;      // simple, living
    std::uint8_t fog = 1;           // on, off
    std::uint8_t show_fps = 0;      // on, off
    std::uint8_t camera = 0;        // over the shoulder, from the eyes
    std::uint8_t sensitivity = 10;  // 0.5 to 2 in steps of 0.05
    std::uint8_t language = 2;      // English, Russian, the system's

    friend bool operator==(const Levels&, const Levels&) = default;
};

enum class SettingsRow : std::uint8_t {
    preset,
    window,
    frames,
    fov,
    smoothing,
    post,
    lighting,
    shadows,
    surfaces,
    fog,
    show_fps,
    camera,
    sensitivity,
    language,
    reset,  // those above it have values
    back,
    controls,  // of a touch screen
};
inline constexpr auto value_row_count = static_cast<std::size_t>(SettingsRow::reset);
inline constexpr auto settings_row_count = static_cast<std::size_t>(SettingsRow::controls) + 1;

// The values of the row `preset`. One more follows them, for levels that match no preset.
enum class Preset : std::uint8_t { low, medium, high, ultra };
inline constexpr std::uint8_t custom_preset = qv_base::count_of<Preset>();

// The tab of a row. A computer shows the first two as one tab.
enum class SettingsTab : std::uint8_t { picture, screen, game };

// Everything about a row except its word in the settings file, which is in settings.cpp. Texts for players are keys of
// words, or the texts themselves.
struct SettingsRule {
    SettingsRow row{};
    std::string_view word, about;  // of the option that opens the page at this row
    SettingsTab tab{};
    std::string_view title;
    std::uint8_t Levels::*level = nullptr;
    bool next_match = false;  // takes effect with the next match
    std::vector<std::string_view> values;
    std::vector<std::string_view> hints;        // by value; the last one also serves the values behind it
    std::vector<std::string_view> phone_hints;  // where they differ
};
const SettingsRule& rule_of(SettingsRow row);

std::vector<std::string> value_texts(SettingsRow row);
std::uint8_t value_of(const Levels& levels, SettingsRow row);
// False when there is no such value.
bool choose(Levels& levels, SettingsRow row, std::uint8_t value);

Levels preset_levels(Preset preset);
bool is_set_by_presets(SettingsRow row);

bool uses_vsync(const Levels& levels);
std::uint32_t frame_limit(const Levels& levels);  // a second; 0: none
// A menu needs no more than about 60 frames a second. `screen_rate` is the refresh rate of the screen, or 0 if frames
// don't wait for it.
double menu_limit(const Levels& levels, double screen_rate);
float look_speed(const Levels& levels);
qv_show::Quality quality_of(const Levels& levels);

}  // namespace qv_game
