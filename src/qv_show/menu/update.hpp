#pragma once

#include <optional>
#include <string>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

// News of a newer version, in the upper right corner of the main menu.
struct UpdateView {
    std::string message, button;  // no button: nothing can be done now
    std::optional<float> progress{};
    bool failed = false, hovered = false;
};
void draw(engine::ui::Tree& tree, const UpdateView& view);

// Offers to rejoin a battle that may still be running. Below the news of a version, if there are any.
struct OfferView {
    std::string heading, line, button;
    bool hovered = false, below = false;
};
void draw(engine::ui::Tree& tree, const OfferView& view);

}  // namespace qv_show
