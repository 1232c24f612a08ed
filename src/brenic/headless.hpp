#pragma once

#include <filesystem>
#include <optional>

#include "engine/app/app.hpp"

namespace brenic {

struct Dumps {
    std::optional<std::filesystem::path> schedule, assets, entities;
};

// Runs an app that has no window, at 60 frames a second at most; the card finishes each frame before the next begins.
// Returns the exit code, which is 1 instead of 0 if a dump can't be written.
int run_headless(engine::app::App& app, const Dumps& dumps);

}  // namespace brenic
