#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

#include "qv_game/cli/launch.hpp"

// Renders films frame by frame, not in real time, and lets ffmpeg join the frames.
namespace qv_game::film {

struct Frames {
    std::filesystem::path folder;
    std::uint32_t rate = 60, step = 1;  // a picture stands for step / rate seconds
    qv_base::Tick from = 0, to = 0;
    std::optional<std::filesystem::path> sheet;  // one picture of many small ones; none: a video
    std::optional<std::filesystem::path> sound;  // of the video

    std::size_t count() const;
    // The time from the first frame to another; the last one shows the end.
    std::chrono::nanoseconds time(std::size_t frame) const;
    std::vector<std::filesystem::path> files() const;
};
std::optional<Frames> frames_of(const cli::Launch& launch);

// Creates the folder and deletes the frames of an earlier film from it. Prints why and returns false if that fails.
bool prepare(const Frames& frames);

// Writes the sound of the film's part beside the frames. Prints why and returns false if that fails.
bool add_sound(Frames& frames, const cli::Launch& launch, const std::filesystem::path& sounds);

// Lets ffmpeg join the frames. Returns the exit code.
int join(const Frames& frames);

}  // namespace qv_game::film
