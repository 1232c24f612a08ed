#pragma once

#include <vector>

#include "engine/app/app.hpp"
#include "engine/ui/tree.hpp"

namespace engine::ui {

// Trees that are drawn over the picture, back to front. They belong to the code that writes them. A resource.
struct Overlay {
    std::vector<const Tree*> trees{};
};

void add_overlay(app::App& app);

}  // namespace engine::ui
