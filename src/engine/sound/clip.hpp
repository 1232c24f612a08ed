#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string>
#include <vector>

namespace engine::sound {

inline constexpr int rate = 48000;  // Hz, of all sounds

struct Clip {
    std::uint8_t channels = 1;          // 1 or 2
    std::vector<std::int16_t> samples;  // interleaved
};

// Ogg Vorbis at our rate, at most two minutes of it. The error says what is wrong with the file.
std::expected<Clip, std::string> read_ogg(std::span<const std::uint8_t> file);

}  // namespace engine::sound
