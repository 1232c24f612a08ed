#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <fmt/format.h>
#include <span>
#include <string>
#include <string_view>

#include "qv_game/keys.hpp"

// Every text of the interface, from assets/lang, in the language that the player chose, and with the keys that he has.
namespace qv_game {

enum class Language : std::uint8_t { english, russian };

// Only the main thread changes it. Texts made before stay as they are.
void set_language(Language language);
Language current_language();
void set_hands(Hands hands);
Hands current_hands();

// The text of a key, from the English table where the chosen one lacks it; the key itself where both do.
std::string_view words(std::string_view key);
std::string filled(std::string_view text, std::span<const std::string> values);

// The text of a key with each {} filled in turn: say("menu.cube.rooms", 24) is "24 rooms".
template <class... Values>
std::string say(std::string_view key, const Values&... values) {
    return filled(words(key), std::array<std::string, sizeof...(values)>{fmt::to_string(values)...});
}

// What a thing with an English name is called: named("race", "Human"). Also "biome", "biome.letters" and "key".
std::string_view named(std::string_view kind, std::string_view name);

// A number as people of the chosen language write it: 1.5 or 1,5.
std::string decimal_text(double value, int places);

// What the player presses for an action: "Reload" is "R" or "X". Texts say "{key:Reload}".
std::string_view key_for(std::string_view action);

// Translates what the match says in English into the chosen language; numbers stay.
std::string translate(std::string_view english);

}  // namespace qv_game
