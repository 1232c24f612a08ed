#pragma once

#include <string>
#include <utility>
#include <vector>

#include "qv_show/menu/cards.hpp"

namespace qv_show {

struct HeroesView {
    struct Cell {
        std::string name;
        Handle<Image> avatar;
        Vec4 colour{};
        bool plays = true;
    };
    struct Look {
        std::string slot, variant;
    };
    std::string title, subtitle, back, hint, fight, looks, looks_title, done, not_played;
    std::vector<Cell> races;  // in two rows
    std::size_t chosen = 0;
    std::string name, team, about, ult_name;
    std::vector<std::pair<std::string, std::string>> facts;  // a heading and its text
    std::vector<Look> slots;                                 // while looks are chosen
    std::size_t slot = 0;
    bool has_looks = true;
};
void draw(engine::ui::Tree& tree, const HeroesView& view);

inline constexpr std::size_t hero_back = 100, hero_fight = 101, hero_looks = 102, hero_slot = 110;

struct ChaptersView {
    std::string title, subtitle, back, hint;
    struct Row {
        std::string name, note;
        bool done = false;
    };
    std::vector<Row> rows;  // the first continues where the player stopped
    std::size_t focus = 0;
    // To read at leisure: in a match, there are only seconds to choose one.
    std::string keys, abilities_title;
    std::vector<CardsView::Card> abilities;
};
void draw(engine::ui::Tree& tree, const ChaptersView& view);

}  // namespace qv_show
