#pragma once

#include <array>
#include <string>
#include <vector>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

struct MainListView {
    struct Section {
        std::string name, note;
        bool disabled = false;
    };
    std::string subtitle, name_label, hint;
    parts::Entry name;
    std::vector<Section> sections;
    int focus = 0;  // -1: the name
};
void draw(engine::ui::Tree& tree, const MainListView& view);
// The game's name in blocks of size `cell`: 41 wide and 7 high.
void draw_title(engine::ui::Tree& tree, float cell);

struct PlaySetupView {
    struct Cube {
        std::string size, rooms;
        Handle<Image> picture;
    };
    std::string title, subtitle, back, start, start_key, hint;
    std::array<std::string, 5> labels;  // Cube, mode, teams, bots, seed
    std::vector<Cube> cubes;
    std::vector<std::string> modes, teams, bots;
    std::string mode_note, seed_note, random, new_seed;
    parts::Entry seed;
    bool new_seed_on = false, teams_shown = false;
    int cube = 0, mode = 0, team = 0, bot = 0;  // the current values
    int focus = 0;                              // by PlayRow
};
// The rows from top to bottom, as keys go through them.
enum class PlayRow : std::uint8_t { back, cube, mode, teams, bots, seed, start };
// Elements of the seed row that aren't values.
inline constexpr std::size_t random_chip = 1, new_seed_check = 2, seed_field = 3;

void draw(engine::ui::Tree& tree, const PlaySetupView& view);

}  // namespace qv_show
