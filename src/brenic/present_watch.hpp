#pragma once

#include <filesystem>
#include <optional>

#include "engine/app/app.hpp"

namespace brenic {

// Watches whether the window really shows frames. A resource.
struct PresentWatch {
    std::optional<std::filesystem::path> file;  // where to save the name of a backend that shows them
    bool remembers = false;
    bool reported = false;
    bool gave_up = false;  // the window has refused every image for many frames; the program ends
};

void add_present_watch(engine::app::App& app, std::optional<std::filesystem::path> file, bool remembers);

}  // namespace brenic
