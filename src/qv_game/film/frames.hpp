#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

#include "qv_game/cli/launch.hpp"

// Films drawn picture by picture, however long each takes, and what ffmpeg makes of them.
namespace qv_game::film {

struct Frames {
    std::filesystem::path folder;
    std::uint32_t rate = 60, step = 1;  // a picture stands for step / rate seconds
    qv_base::Tick from = 0, to = 0;
    std::optional<std::filesystem::path> sheet;  // one picture of many small ones; none: a video
    std::optional<std::filesystem::path> sound;  // of the video

    std::size_t count() const;
    // From the first picture to another; the last shows the end.
    std::chrono::nanoseconds time(std::size_t frame) const;
    std::vector<std::filesystem::path> files() const;
};
std::optional<Frames> frames_of(const cli::Launch& launch);

// Makes the folder and clears it of the pictures of an earlier film. False when it can't be made; the person knows why.
bool prepare(const Frames& frames);

// Puts what the part sounds like beside the pictures. False when that can't be done; the person knows why.
bool add_sound(Frames& frames, const cli::Launch& launch, const std::filesystem::path& sounds);

// Lets ffmpeg join the pictures. Gives the exit code.
int join(const Frames& frames);

}  // namespace qv_game::film
