#pragma once

#include <array>
#include <string>

#include "qv_show/screen_parts.hpp"

// Questions over a match or the menu.
namespace qv_show {

struct PauseView {
    std::string title, note, hint;
    std::array<std::string, 3> items;
    std::string leaving;  // what the last one means
    int focus = 0;
};
void draw(engine::ui::Tree& tree, const PauseView& view);

struct ExitView {
    std::string title, note;
    std::array<std::string, 2> items;
    int focus = 0;
};
void draw(engine::ui::Tree& tree, const ExitView& view);

}  // namespace qv_show
