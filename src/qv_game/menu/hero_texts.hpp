#pragma once

#include <expected>
#include <string>
#include <string_view>
#include <vector>

#include "qv_match/looks.hpp"

namespace qv_game {

using qv_match::Race;

// What players read about a race before a match, in both languages.
struct HeroText {
    std::string en, ru;

    const std::string& now() const;  // in the language of the interface
};
QV_LENIENT(HeroText, en, ru)

struct Hero {
    Race race{};
    HeroText name, title, about, strengths, ult_name, ult, home;
};
QV_LENIENT(Hero, race, name, title, about, strengths, ult_name, ult, home)

std::expected<std::vector<Hero>, std::string> read_heroes(std::string_view text);

// Its texts are empty for a race beyond the list.
const Hero& hero_of(Race race);

}  // namespace qv_game
