#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "brenic/backend.hpp"
#include "brenic/shot.hpp"
#include "engine/app/app.hpp"

namespace brenic {

// What a program with graphics specifies about itself and its run.
struct ProgramSpec {
    std::string title, version;
    std::string name;           // printed before each of its messages
    std::string window_name;    // by which the desktop knows it
    std::string settings_name;  // name of its folder among the user's settings
    std::string prefix;         // of its environment variables: PREFIX_BACKEND, PREFIX_ASSET_ROOT, PREFIX_LOG …
    std::vector<std::string> start_texts;
    // The message if no backend could show a frame, in the language that the player has chosen by then.
    std::string (*no_frame_text)() = [] { return std::string(); };

    std::string adapter;
    backend::Option backend = backend::Option::none;
    std::optional<std::filesystem::path> assets;
    std::uint32_t width = 1280, height = 720;
    std::optional<shot::Options> shot;
    std::vector<std::string> arguments;  // to start it again with
};

// Opens the log, the graphics, the window and the assets, lets `build` add entities and systems to the app, runs it and
// returns the exit code.
int run_program(const ProgramSpec& spec, const std::function<void(engine::app::App&)>& build);

// The folder of the files that the program reads.
std::filesystem::path assets_folder(const ProgramSpec& spec);

}  // namespace brenic
