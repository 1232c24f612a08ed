#pragma once

#include <cstdint>
#include <expected>
#include <map>
#include <string>
#include <string_view>

#include "qv_ai/profile/knobs.hpp"
#include "qv_ai/profile/profile.hpp"

// bots.ron: the profiles of every level, by game mode and size of the Cube.
namespace qv_ai::profile {

struct Profiles {
    using ByGame = std::map<std::string, Levels, std::less<>>;  // by the key of the game mode

    Levels base;
    ByGame modes;
    std::map<std::uint8_t, ByGame> sizes;  // by the edge of the Cube

    // What the bots of a match play: the numbers for its size and game mode, else for its game mode, else the base.
    const Levels& levels_for(std::string_view game, std::uint8_t edge) const;

    bool operator==(const Profiles&) const = default;
};

// The first fault refuses the whole document. A syntax error names its line and column instead of a place.
std::expected<Profiles, Fault> read(std::string_view text);

// The document that is built into the programs, read once.
const Profiles& embedded();
std::string_view embedded_document(std::string_view file);

}  // namespace qv_ai::profile
