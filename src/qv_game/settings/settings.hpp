#pragma once

#include <array>
#include <cstdint>
#include <expected>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "qv_base/fields.hpp"
#include "qv_game/input/touch_layout.hpp"
#include "qv_game/settings/card_preset.hpp"
#include "qv_game/words.hpp"
#include "qv_match/looks.hpp"

namespace qv_game {

using qv_match::Race;

struct TutorialStop {
    std::string chapter;
    std::uint32_t step = 0;

    friend bool operator==(const TutorialStop&, const TutorialStop&) = default;
};
QV_LENIENT(TutorialStop, chapter, step)

struct TutorialProgress {
    std::vector<std::string> done;  // chapters, by their names
    std::optional<TutorialStop> last;

    friend bool operator==(const TutorialProgress&, const TutorialProgress&) = default;
};
QV_LENIENT(TutorialProgress, (done), last)

// Where the buttons of a touch screen lie: as built in, or as the player moved them.
struct TouchChoice {
    std::uint8_t chosen = 0;  // 0: built in, else one of the player's
    std::array<std::optional<Arrangement>, 3> own{};

    friend bool operator==(const TouchChoice&, const TouchChoice&) = default;
};

// What a player has chosen, as it is kept between runs.
struct Settings {
    std::optional<Levels> levels;  // none until something was changed
    CardPreset card;               // used until then; not saved
    // Typed on the command line, by SettingsRow. Applies to this run only, and isn't saved.
    std::array<std::optional<std::uint8_t>, value_row_count> typed;
    bool new_seed_after_match = true;
    bool own_network = false;
    std::optional<Race> hero;
    TouchChoice touch;
    std::optional<TouchChoice> kept_touch;  // saved instead, if `touch` came from the command line
    qv_match::ChosenLooks looks;
    std::optional<TutorialProgress> tutorial;
    std::string name;  // has a file of its own

    Levels now() const;  // including what was typed
    Levels usual() const { return preset_levels(card.preset); }
    // False if there is no such value. If a preset was typed, and the player changes one of its rows, the others become
    // his, too: he has seen them.
    bool choose(SettingsRow row, std::uint8_t value);
    Language language() const;

    static std::expected<Settings, std::string> read(std::string_view text);
    std::string text() const;
};

// The player's settings in `folder`. A file that can't be parsed is renamed, and that is logged.
Settings load_settings(const std::filesystem::path& folder);
void save_settings(const std::filesystem::path& folder, const Settings& settings);
void save_name(const std::filesystem::path& folder, const std::string& name);

}  // namespace qv_game
