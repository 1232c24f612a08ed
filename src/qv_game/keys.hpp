#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "qv_base/count.hpp"

// What keys, buttons and fingers are called.
namespace qv_game {

enum class Hands : std::uint8_t { keys, pad, fingers };  // keys with a mouse beside them
inline constexpr std::size_t hands_count = qv_base::count_of<Hands>();

// Texts name a key by what it does: "{key:Reload}" is "R" or "X".
struct KeyName {
    std::string_view action;
    std::string_view names[hands_count];  // by Hands, in English; `no_key` where these hands can't do it
};
inline constexpr std::string_view no_key = "-";
std::span<const KeyName> key_names();

std::string_view key_for(std::string_view action, Hands hands);  // in English

// Puts in the keys' names, each as `translated`. The text may be a row of hints with " · " between them: those whose
// key these hands lack are left out.
std::string with_keys(std::string_view text, Hands hands,
                      const std::function<std::string_view(std::string_view)>& translated);

}  // namespace qv_game
