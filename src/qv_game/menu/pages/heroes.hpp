#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/heroes.hpp"

namespace qv_game {

// The choice of a hero, before every match.
struct HeroSelect {
    GameMode mode{};
    std::uint16_t chapter = 0, step = 0;  // of the tutorial
    std::size_t race = 0;
    bool in_room = false;               // for a battle of a network room
    bool begins = false;                // the match is being built
    std::optional<std::size_t> slot{};  // of the looks, while the player chooses them
};
HeroSelect hero_select(const Choices& choices, GameMode mode);
std::optional<Reply> take(HeroSelect& page, Choices& choices, const Action& action);
qv_show::HeroesView view(const HeroSelect& page, const Choices& choices);

struct Chapters {
    int row = 0;  // 0: continue
};
std::optional<Reply> take(Chapters& page, Choices& choices, const Action& action);
qv_show::ChaptersView view(const Chapters& page, const Choices& choices);
// Where the row with the focus begins.
struct CourseStart {
    std::uint16_t chapter = 0, step = 0;
};
CourseStart start_of(const Chapters& page, const Choices& choices);
// The first chapter that is not done, counted from the one played last. None if all are done.
std::optional<std::uint16_t> next_chapter(const Choices& choices);

}  // namespace qv_game
