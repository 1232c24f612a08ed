#pragma once

#include <string_view>

#include "qv_base/table.hpp"
#include "qv_film/film.hpp"

// The words of a film's text. The index of a word in its list is the number of what it stands for.
namespace qv_film {

// The files of a race are named after its word, too.
inline constexpr qv_base::Table<Race, std::string_view> race_words{{"humans", "reptilians", "robots", "geodes",
                                                                    "mycelians", "selenites", "plants", "quantums",
                                                                    "cybers", "isotopes", "cult", "minotaurs"}};
inline constexpr qv_base::Table<Weapon, std::string_view> weapon_words{
    {"sword", "pistol", "auto-rifle", "shotgun", "rifle", "railgun"}};
inline constexpr qv_base::Table<ItemKind, std::string_view> item_words{
    {"sword", "pistol", "auto-rifle", "shotgun", "rifle", "railgun", "medkit", "grenade"}};
// The ability to twist the Cube is missing, as actors have a verb for it.
inline constexpr std::string_view ability_words[] = {"shield", "heal", "scan", "ammo", "ascetic", "eraser"};
inline constexpr std::string_view blade_words[] = {"green", "red", "purple", "yellow", "blue"};
inline constexpr std::string_view face_words[] = {"XNeg", "XPos", "YNeg", "YPos", "ZNeg", "ZPos"};
inline constexpr qv_base::Table<Arrow, std::string_view> arrow_words{
    {"left-toward", "left-away", "right-toward", "right-away", "far-left", "far-right", "near-left", "near-right",
     "own-ccw", "own-cw", "far-ccw", "far-cw"}};

// An order's verb, and the keys that it may have besides "t", "who" and "do".
struct VerbWords {
    std::string_view word;
    std::string_view keys[3];
    std::string_view russian;
};
inline constexpr qv_base::Table<Verb, VerbWords> verb_words{{
    {"walk", {"to", "room"}, "идёт"},
    {"run", {"to", "room"}, "бежит"},
    {"stop", {}, "останавливается"},
    {"turn", {"at", "room"}, "поворачивается"},
    {"shoot", {"at", "room", "for"}, "стреляет"},
    {"weapon", {"weapon"}, "берёт"},
    {"ability", {}, "умение"},
    {"ult", {}, "ульта"},
    {"grenade", {}, "достаёт гранату"},
    {"pin", {}, "срывает чеку"},
    {"throw", {"at", "room"}, "бросает гранату"},
    {"crouch", {}, "приседает"},
    {"stand", {}, "встаёт"},
    {"jump", {}, "прыгает"},
    {"holster", {}, "убирает оружие"},
    {"reload", {}, "перезаряжается"},
    {"strike", {}, "бьёт оружием в руках"},
    {"wave", {}, "машет рукой"},
    {"set", {"health", "stamina", "ult"}, "задаёт"},
    {"twist", {"arrow"}, "поворачивает слой Куба"},
}};
constexpr const VerbWords& words_of(Verb verb) { return verb_words[verb]; }

inline constexpr qv_base::Table<GuardianVerb, std::string_view> guardian_verb_words{{"beam", "turn", "set"}};

constexpr std::string_view word_of(Weapon weapon) { return weapon_words[weapon]; }
constexpr std::string_view word_of(Race race) { return race_words[race]; }
constexpr std::string_view word_of(Ability ability) { return ability_words[static_cast<std::size_t>(ability)]; }
constexpr std::string_view word_of(qv_cube::Face face) { return face_words[qv_cube::index(face)]; }

}  // namespace qv_film
