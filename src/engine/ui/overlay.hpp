#pragma once

#include <vector>

#include "engine/app/app.hpp"
#include "engine/ui/tree.hpp"

namespace engine::ui {

// What is shown over the picture, the hindmost first; whoever writes the trees keeps them. A resource.
struct Overlay {
    std::vector<const Tree*> trees{};
};

void add_overlay(app::App& app);

}  // namespace engine::ui
