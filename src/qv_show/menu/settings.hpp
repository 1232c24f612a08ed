#pragma once

#include <array>
#include <string>
#include <vector>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

struct SettingsView {
    struct Row {
        std::size_t number = 0;  // as the page counts them
        std::string label, hint, note;
        std::vector<std::string> values;  // of a slider only the current one
        std::size_t value = 0;
        float slider = -1;  // where its knob stands, 0 to 1
    };
    std::string title, card;
    std::string idle_card;  // why another card isn't used, and what may help
    std::string hint;
    std::string button_hint;  // of the focused button
    std::vector<std::string> tabs;
    std::size_t tab = 0;
    std::vector<Row> rows;
    std::size_t most_rows = 0;               // of any tab
    std::array<std::string, 2> buttons;      // reset, back
    std::array<std::size_t, 2> button_rows;  // their numbers
    std::size_t focus = 0;
    // Only on a phone.
    std::string usual, controls_heading, controls, controls_hint;
    std::size_t controls_row = 0;
    bool over_match = false;
};
void draw(engine::ui::Tree& tree, const SettingsView& view);

// Elements that aren't rows.
inline constexpr std::size_t settings_tab_row = 100, settings_slider = 200;

}  // namespace qv_show
