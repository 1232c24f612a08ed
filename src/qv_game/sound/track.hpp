#pragma once

#include <expected>
#include <filesystem>
#include <string>
#include <vector>

#include "qv_game/sound/journal.hpp"

namespace qv_game::sound {

constexpr std::size_t samples_a_tick = 2 * engine::sound::rate / 60;

// The sound of a match or a film as samples, rendered without a device and as fast as the machine can.
struct Track {
    std::vector<float> stereo;  // 48 kHz, left and right interleaved; a sixtieth of a second for each tick
    std::size_t most_voices = 0;
    std::string summary;
};

// `folder` holds the sounds.
std::expected<Track, std::string> make_track(const Listening& what, const std::filesystem::path& folder);

// Writes a WAV file of 32-bit floats, which ffmpeg and other players read.
std::error_code write_wave(const std::filesystem::path& path, std::span<const float> stereo);

}  // namespace qv_game::sound
