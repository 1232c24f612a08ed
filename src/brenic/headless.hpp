#pragma once

#include <filesystem>
#include <optional>

#include "engine/app/app.hpp"

namespace brenic {

struct Dumps {
    std::optional<std::filesystem::path> schedule, assets, entities;
};

// Drives an app that has no window: at most 60 frames a second, each finished by the card before the next begins. Gives
// the exit code; a dump that can't be written makes a good one 1.
int run_headless(engine::app::App& app, const Dumps& dumps);

}  // namespace brenic
