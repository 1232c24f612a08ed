#include "qv_game/sound/track.hpp"

#include <algorithm>
#include <bit>
#include <cstring>

#include "qv_base/files.hpp"
#include "qv_film/sounds.hpp"
#include "qv_game/sound/player.hpp"

namespace qv_game::sound {

namespace {

struct WaveHead {
    char riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t size = 0;  // of all that follows
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    std::uint32_t format_size = 16;
    std::uint16_t floats = 3, channels = 2;
    std::uint32_t rate = engine::sound::rate, bytes_a_second = engine::sound::rate * 8;
    std::uint16_t bytes_a_moment = 8, bits = 32;
    char data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t data_size = 0;
};
static_assert(sizeof(WaveHead) == 44 && std::endian::native == std::endian::little);

}  // namespace

std::expected<Track, std::string> make_track(const Listening& what, const std::filesystem::path& folder) {
    std::vector<Sound> sounds = load_manifest(folder, 60, qv_film::sound_names());
    engine::sound::Voices voices = load_voices(folder, sounds);
    Model model(std::move(sounds), what.volumes, what.scenario.seed, false);
    Track track;
    const auto player = listen(what, model, [&](std::span<const Order> orders) {
        voices.take(orders);
        track.stereo.resize(track.stereo.size() + samples_a_tick);
        voices.render(std::span(track.stereo).last(samples_a_tick));
        track.most_voices = std::max(track.most_voices, voices.sounding());
    });
    if (!player) return std::unexpected(player.error());
    track.summary = model.summary();
    return track;
}

std::error_code write_wave(const std::filesystem::path& path, std::span<const float> stereo) {
    WaveHead head;
    head.data_size = static_cast<std::uint32_t>(stereo.size_bytes());
    head.size = head.data_size + sizeof head - 8;
    std::string file(sizeof head + stereo.size_bytes(), '\0');
    std::memcpy(file.data(), &head, sizeof head);
    std::memcpy(file.data() + sizeof head, stereo.data(), stereo.size_bytes());
    return qv_base::replace_file(path, file);
}

}  // namespace qv_game::sound
