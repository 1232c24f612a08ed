#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "qv_sim/config/kinds.hpp"

namespace qv_sim::mode {

// The rules of each game mode are in its file in mode/.
struct Rules;
extern const Rules battle_royale_rules, deathmatch_rules, tutorial_rules, training_rules, default_rules, backdrop_rules;

}  // namespace qv_sim::mode

namespace qv_sim::config {

// The game modes. The two backdrops are Cubes that only the menu shows.
enum class GameMode : std::uint8_t { BattleRoyale, Deathmatch, Single, Tutorial, MenuBackdrop, CardBackdrop, Training };
QV_NAMES(GameMode, "BattleRoyale", "Deathmatch", "Single", "Tutorial", "MenuBackdrop", "CardBackdrop", "Training")

// What a game mode allows, and its rules.
struct GameTraits {
    const mode::Rules* rules = &mode::default_rules;
    std::uint8_t largest_cube = 4;
    std::uint8_t largest_team = 1;
    bool playable = true;        // else only the menu shows it
    bool multiplayer = false;    // friends can play it together, and the menu offers it against bots
    bool one_player = false;     // all other fighters are there for the first one
    bool mannequins = false;     // … and have no mind
    bool picks_homes = true;     // the homes of the races that players pick get faces
    bool all_races = false;      // … or all play, and each fighter is at home in the room that it starts in
    bool loot = false;           // rooms have things to pick up
    bool restocked = false;      // … which come back
    bool fallen = false;         // a fighter with a partner falls before it dies
    bool guardians = false;      // come out of the ground
    bool last_one_wins = false;  // else the best score
    bool by_kills = false;       // the dead respawn, and enough kills win; uses the settings of the deathmatch
    std::string_view key = {}, name = {};
};

// A new game mode is its name above and its row here. Where modes.ron has no section for it, the row also says what the
// command line calls it and what players read.
constexpr GameTraits traits_of(GameMode mode) {
    switch (mode) {
        case GameMode::BattleRoyale:
            return {.rules = &mode::battle_royale_rules,
                    .largest_team = 2,
                    .multiplayer = true,
                    .loot = true,
                    .fallen = true,
                    .guardians = true,
                    .last_one_wins = true};
        case GameMode::Deathmatch:
            return {.rules = &mode::deathmatch_rules,
                    .multiplayer = true,
                    .picks_homes = false,
                    .all_races = true,
                    .loot = true,
                    .restocked = true,
                    .by_kills = true};
        case GameMode::Single: return {.largest_cube = 10, .one_player = true, .loot = true};
        case GameMode::Tutorial:
            return {.rules = &mode::tutorial_rules, .largest_cube = 2, .one_player = true, .mannequins = true};
        case GameMode::Training:
            return {.rules = &mode::training_rules, .largest_cube = 2, .one_player = true, .mannequins = true};
        case GameMode::MenuBackdrop:
            return {.rules = &mode::backdrop_rules,
                    .playable = false,
                    .picks_homes = false,
                    .key = "menu-backdrop",
                    .name = "The Cube of the menu"};
        case GameMode::CardBackdrop:
            return {.rules = &mode::backdrop_rules,
                    .playable = false,
                    .picks_homes = false,
                    .key = "menu-card",
                    .name = "The Cube of a card"};
    }
    return {};
}

inline constexpr std::size_t game_modes = qv_base::type_of<GameMode>.enumeration->names.size();
// A number read from outside may not be a game mode.
constexpr bool is_known(GameMode mode) { return static_cast<std::size_t>(mode) < game_modes; }

// The game modes that have a trait, in their order: modes_with(&GameTraits::multiplayer).
inline std::vector<GameMode> modes_with(bool GameTraits::*trait) {
    std::vector<GameMode> modes;
    for (std::size_t i = 0; i < game_modes; ++i)
        if (const auto mode = static_cast<GameMode>(i); traits_of(mode).*trait) modes.push_back(mode);
    return modes;
}

}  // namespace qv_sim::config
