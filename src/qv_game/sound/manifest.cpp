#include "qv_game/sound/manifest.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_base/fields.hpp"
#include "qv_base/files.hpp"
#include "qv_base/log.hpp"
#include "qv_base/ron/read.hpp"

namespace qv_game::sound {

constexpr qv_base::Log log{"qv_game::sound"};

enum class Class : std::uint8_t { Shot, Impact, Signal, Foley, Interface, Ambience };

QV_NAMES(Category, "Weapon", "Bullet", "Footstep", "Fighter", "Event", "Ambience", "Interface")
QV_NAMES(Class, "Shot", "Impact", "Signal", "Foley", "Interface", "Ambience")

struct VariantFile {
    std::string file;
    float duration = 0;  // seconds
};
QV_LENIENT(VariantFile, file, duration)

struct SoundFile {
    std::string id;
    Category category{};
    Class kind{};
    std::uint8_t channels = 1;
    bool looped = false;
    float range = 0;
    std::vector<VariantFile> variants;
};
// QV_LENIENT, but for one field: no member can be called `class`.
template <class Self_>
struct SoundFileDescription_ {
    static constexpr auto list =
        qv_base::field_list(QV_EACH_(QV_FIELD_, id, category),
                            qv_base::Field{"class", &qv_base::type_of<Class>, offsetof(SoundFile, kind), false},
                            QV_EACH_(QV_FIELD_, channels, looped, range, variants));
    static constexpr qv_base::Record it{"SoundFile", qv_base::Form::lenient, list};
    QV_ALL_FIELDS_(id, category, kind, channels, looped, range, variants)
};
QV_DESCRIBED_(SoundFile)

struct ManifestFile {
    std::uint32_t format = 0;
    std::vector<SoundFile> sounds;
};
QV_LENIENT(ManifestFile, format, sounds)

namespace {

constexpr std::uint32_t known_format = 1;

Sound read_sound(SoundFile& file, std::uint32_t ticks_a_second) {
    Sound sound{.id = std::move(file.id),
                .range = file.range,
                .spatial = file.range > 0 && file.channels == 1,
                .looped = file.looped,
                .category = file.category};
    for (VariantFile& variant : file.variants) {
        const float ticks = std::ceil(variant.duration * static_cast<float>(ticks_a_second));
        sound.variants.push_back({std::move(variant.file), std::max(qv_base::saturate<Tick>(ticks), Tick{1})});
    }
    return sound;
}

void drop_missing(const std::filesystem::path& folder, std::vector<Sound>& sounds) {
    std::vector<std::string> missing;
    for (Sound& sound : sounds)
        std::erase_if(sound.variants, [&](const Variant& variant) {
            std::error_code fault;
            if (std::filesystem::is_regular_file(folder / variant.file, fault)) return false;
            missing.push_back((folder / variant.file).string());
            return true;
        });
    std::erase_if(sounds, [](const Sound& sound) { return sound.variants.empty(); });
    for (const std::string& path : missing) log.warning("audio: no file {}; that variant is left out", path);
}

}  // namespace

std::vector<Sound> load_manifest(const std::filesystem::path& folder, std::uint32_t ticks_a_second,
                                 std::span<const std::string_view> known) {
    const std::string path = (folder / "manifest.ron").string();
    const auto text = qv_base::read_text_file(path);
    if (!text) {
        log.warning("audio: no manifest {}: {}; the match has no sound", path, text.error().message());
        return {};
    }
    auto file = qv_base::ron::read<ManifestFile>(*text);
    std::string fault = file ? "" : to_string(file.error());
    if (file && file->format != known_format)
        fault = fmt::format("format {} of the manifest, {} expected", file->format, known_format);
    if (!fault.empty()) {
        log.warning("audio: {} is not a manifest: {}; the match has no sound", path, fault);
        return {};
    }

    std::vector<Sound> sounds;
    for (SoundFile& sound : file->sounds) sounds.push_back(read_sound(sound, ticks_a_second));
    drop_missing(folder, sounds);
    for (const std::string_view id : known)
        if (std::ranges::find(sounds, id, &Sound::id) == sounds.end())
            log.warning("audio: the manifest has no sound {}; it stays silent", id);
    std::size_t files = 0;
    for (const Sound& sound : sounds) {
        files += sound.variants.size();
        if (std::ranges::find(known, sound.id) == known.end())
            log.warning("audio: the manifest has a sound {} the client does not play", sound.id);
    }
    log.info("audio: manifest {}: {} sounds, {} files", path, sounds.size(), files);
    return sounds;
}

}  // namespace qv_game::sound
