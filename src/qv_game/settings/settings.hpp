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
    std::uint8_t chosen = 0;  // 0: built in, else an own arrangement
    std::array<std::optional<Arrangement>, 3> own{};

    friend bool operator==(const TouchChoice&, const TouchChoice&) = default;
};

// What a player has chosen, as it is kept between runs.
struct Settings {
    std::optional<Levels> levels;  // none until something was changed
    CardPreset card;               // holds until then; not kept
    // What the command line says, by SettingsRow. It holds for this run, and isn't kept.
    std::array<std::optional<std::uint8_t>, value_row_count> typed;
    bool new_seed_after_match = true;
    bool own_network = false;
    std::optional<Race> hero;
    TouchChoice touch;
    std::optional<TouchChoice> kept_touch;  // in its place, while that one was typed for this run
    qv_match::ChosenLooks looks;
    std::optional<TutorialProgress> tutorial;
    std::string name;  // has a file of its own

    Levels now() const;  // with what was typed
    Levels usual() const { return usual_levels(card.preset); }
    // False when there is no such value. Of a typed picture the player then keeps the rest: he has seen it.
    bool choose(SettingsRow row, std::uint8_t value);
    Language language() const;

    static std::expected<Settings, std::string> read(std::string_view text);
    std::string text() const;
};

// Of the player, in `folder`. What can't be read is set aside, and the log tells of it.
Settings load_settings(const std::filesystem::path& folder);
void save_settings(const std::filesystem::path& folder, const Settings& settings);
void save_name(const std::filesystem::path& folder, const std::string& name);

}  // namespace qv_game
