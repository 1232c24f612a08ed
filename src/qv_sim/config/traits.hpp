#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "qv_sim/config/kinds.hpp"

namespace qv_sim::config {

// The game types. The two backdrops are Cubes that only the menu shows.
enum class GameMode : std::uint8_t { BattleRoyale, Deathmatch, Single, Tutorial, MenuBackdrop, CardBackdrop, Training };
QV_NAMES(GameMode, "BattleRoyale", "Deathmatch", "Single", "Tutorial", "MenuBackdrop", "CardBackdrop", "Training")

// The game types that a player may ask for, in the order in which they are listed.
inline constexpr std::array playable_modes{GameMode::BattleRoyale, GameMode::Deathmatch, GameMode::Single,
                                           GameMode::Tutorial, GameMode::Training};

// What a game type allows. The rules that differ more than that are in mode/.
struct GameTraits {
    std::uint8_t largest_cube = 4;
    std::uint8_t largest_team = 1;
    bool in_rooms = false;       // friends can play it together, and the menu offers it against bots
    bool one_player = false;     // everybody else is there for the first fighter
    bool mannequins = false;     // … and has no mind
    bool picks_homes = true;     // the homes of the races that players pick get faces
    bool loot = false;           // rooms have things to pick up
    bool restocked = false;      // … which come back
    bool fallen = false;         // who has a partner falls before he dies
    bool guardians = false;      // come out of the ground
    bool last_one_wins = false;  // else the best score
};

// A new game type does not compile before it has a row here and a place in every switch over game types.
constexpr GameTraits traits_of(GameMode mode) {
    switch (mode) {
        case GameMode::BattleRoyale:
            return {.largest_team = 2,
                    .in_rooms = true,
                    .loot = true,
                    .fallen = true,
                    .guardians = true,
                    .last_one_wins = true};
        case GameMode::Deathmatch: return {.in_rooms = true, .picks_homes = false, .loot = true, .restocked = true};
        case GameMode::Single: return {.largest_cube = 10, .one_player = true, .loot = true};
        case GameMode::Tutorial:
        case GameMode::Training: return {.largest_cube = 2, .one_player = true, .mannequins = true};
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop: return {.picks_homes = false};
    }
    return {};
}

inline constexpr std::size_t game_modes = qv_base::type_of<GameMode>.enumeration->names.size();
// A number from outside may be that of no game type.
constexpr bool is_known(GameMode mode) { return static_cast<std::size_t>(mode) < game_modes; }

}  // namespace qv_sim::config
