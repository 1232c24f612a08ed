#include "engine/sound/clip.hpp"

#include <algorithm>
#include <array>
#include <cstring>
#include <fmt/format.h>
#include <memory>
#include <vorbis/vorbisfile.h>

namespace engine::sound {

namespace {

constexpr std::size_t longest = 120 * rate;  // in samples of a channel

std::size_t read(void* to, std::size_t size, std::size_t count, void* pointer) {
    auto& rest = *static_cast<std::span<const std::uint8_t>*>(pointer);
    const std::size_t bytes = std::min(size * count, rest.size());
    if (bytes > 0) std::memcpy(to, rest.data(), bytes);
    rest = rest.subspan(bytes);
    return size == 0 ? 0 : bytes / size;
}

struct End {
    void operator()(OggVorbis_File* file) const { ov_clear(file); }
};

}  // namespace

std::expected<Clip, std::string> read_ogg(std::span<const std::uint8_t> bytes) {
    OggVorbis_File storage;
    const ov_callbacks reading{.read_func = read, .seek_func = nullptr, .close_func = nullptr, .tell_func = nullptr};
    if (ov_open_callbacks(&bytes, &storage, nullptr, 0, reading) != 0) return std::unexpected("not an Ogg Vorbis file");
    const std::unique_ptr<OggVorbis_File, End> file(&storage);
    const vorbis_info& info = *ov_info(file.get(), -1);
    if (info.channels < 1 || info.channels > 2) return std::unexpected(fmt::format("{} channels", info.channels));
    if (info.rate != rate) return std::unexpected(fmt::format("{} Hz instead of {}", info.rate, rate));

    Clip clip{.channels = static_cast<std::uint8_t>(info.channels)};
    std::array<std::int16_t, 4096> part;
    int stream = 0;
    for (;;) {
        const long count = ov_read(file.get(), reinterpret_cast<char*>(part.data()), sizeof part, 0, 2, 1, &stream);
        if (count < 0 || stream != 0) return std::unexpected("damaged");
        if (count == 0) break;
        clip.samples.insert(clip.samples.end(), part.begin(), part.begin() + count / 2);
        if (clip.samples.size() > longest * clip.channels) return std::unexpected("longer than two minutes");
    }
    if (clip.samples.empty()) return std::unexpected("empty");
    return clip;
}

}  // namespace engine::sound
