#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/heroes.hpp"

namespace qv_game {

// Who fights, before every start.
struct HeroSelect {
    GameMode mode{};
    std::uint16_t chapter = 0, step = 0;  // of the tutorial
    std::size_t race = 0;
    bool in_room = false;               // for a battle that a room agrees on
    bool begins = false;                // the match is being made
    std::optional<std::size_t> slot{};  // while looks are chosen
};
HeroSelect hero_select(const Choices& choices, GameMode mode);
std::optional<Reply> take(HeroSelect& page, Choices& choices, const Action& action);
qv_show::HeroesView view(const HeroSelect& page, const Choices& choices);

struct Chapters {
    int row = 0;  // 0: go on
};
std::optional<Reply> take(Chapters& page, Choices& choices, const Action& action);
qv_show::ChaptersView view(const Chapters& page, const Choices& choices);
// Where the row leads to.
struct CourseStart {
    std::uint16_t chapter = 0, step = 0;
};
CourseStart start_of(const Chapters& page, const Choices& choices);
// After the chapter that was played last, the next one that is not done. None: the player knows it all.
std::optional<std::uint16_t> next_chapter(const Choices& choices);

}  // namespace qv_game
