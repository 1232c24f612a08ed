#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/app/app.hpp"

// A run that draws some frames, saves some of them as PNG files, logs their statistics and exits. Everything is counted
// in frames, so that two builds can be compared frame by frame.
namespace brenic::shot {

struct Options {
    std::filesystem::path path;
    std::uint32_t frames = 30;                 // to wait once the scene is ready
    std::uint32_t count = 1;                   // to save, one after another; 0: none, the app ends the run itself
    std::vector<std::filesystem::path> files;  // instead of `path` and `count`
    bool window = false;                       // through a real window
    std::chrono::seconds timeout{300};
    std::optional<std::filesystem::path> dump_schedule, dump_assets, dump_entities;
};

// a.png, a+1.png, a+2.png
std::vector<std::filesystem::path> paths(const std::filesystem::path& first, std::uint32_t count);

// Exists while the scene is still being built; the run waits until it is removed. A resource.
struct SceneNotReady {};

// The run's progress. A resource.
struct State {
    enum class Phase : std::uint8_t { waiting, capturing, done };

    std::vector<std::filesystem::path> paths;
    Phase phase = Phase::waiting;
    std::uint32_t countdown = 0;  // waiting: frames to let pass; capturing: frames since the last request
    std::size_t requested = 0, saved = 0;
};

struct Statistics {
    float mean_luma = 0, lit = 0;  // `lit`: the share of pixels that are not nearly black
    std::uint32_t colours = 0;     // distinct by the upper four bits of each channel
};
Statistics measure(std::span<const std::uint8_t> rgb);

void add_shot(engine::app::App& app, const Options& options);
bool all_saved(const engine::ecs::World& world);

// Ends the program with code 124 when the run takes too long.
void start_watchdog(std::chrono::seconds limit, std::string program);

}  // namespace brenic::shot
