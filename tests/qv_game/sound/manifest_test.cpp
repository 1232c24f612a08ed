#include "qv_game/sound/manifest.hpp"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <map>

#include "engine/sound/clip.hpp"
#include "own_folder.hpp"
#include "qv_base/files.hpp"
#include "qv_film/sounds.hpp"

namespace qv_game::sound {
namespace {

namespace fs = std::filesystem;

struct Folder {
    OwnFolder own;
    const fs::path& path = own.path;

    Folder() {
        fs::create_directories(path / "folder.ogg");
        for (const char* file : {"a.ogg", "b.ogg"}) std::ofstream(path / file) << "x";
    }

    std::vector<Sound> load(const std::string& manifest) const {
        std::ofstream(path / "manifest.ron") << manifest;
        constexpr std::string_view known[] = {"jump", "land"};
        return load_manifest(path, 60, known);
    }
};

TEST(Manifest, KeepsWhatIsThere) {
    const Folder folder;
    const auto sounds = folder.load(R"(ManifestFile(sounds: [
        (id: "jump", category: Footstep, class: Foley, channels: 1, looped: false, range: 25.0, note: [1, "x"],
            variants: [(file: "a.ogg", duration: 0.51), (file: "folder.ogg", duration: 1.0),
                       (file: "b.ogg", duration: -1.0)]),
        (id: "land", category: Footstep, class: Foley, channels: 1, looped: false, range: 25.0,
            variants: [(file: "none.ogg", duration: 0.5)]),
        SoundFile(id: "hum", category: Ambience, class: Ambience, channels: 2, looped: true, range: 25.0,
            variants: [(file: "b.ogg", duration: 0.5)]),
    ], format: 1))");
    ASSERT_EQ(sounds.size(), 2u);
    EXPECT_EQ(sounds[0].id, "jump");
    EXPECT_TRUE(sounds[0].spatial);
    ASSERT_EQ(sounds[0].variants.size(), 2u);
    EXPECT_EQ(sounds[0].variants[0].ticks, 31u);
    EXPECT_EQ(sounds[0].variants[1].ticks, 1u);
    EXPECT_EQ(sounds[1].category, Category::Ambience);
    EXPECT_FALSE(sounds[1].spatial);
    EXPECT_TRUE(sounds[1].looped);
}

TEST(Manifest, AFaultyOneMeansSilence) {
    const Folder folder;
    EXPECT_TRUE(folder.load("(format: 2, sounds: [])").empty());
    EXPECT_TRUE(folder.load("(format: 1)").empty());
    EXPECT_TRUE(folder
                    .load(R"((format: 1, sounds: [(id: "jump", category: Loud, class: Foley, channels: 1,
        looped: false, range: 1.0, variants: [])]))")
                    .empty());
    EXPECT_TRUE(load_manifest(folder.path / "nowhere", 60, {}).empty());
}

// The sounds that the game ships: every one that it can play, as the manifest says, and none that clips.
TEST(Sounds, AreCompleteAndFitTheManifest) {
    const fs::path folder = "assets/audio";
    const auto sounds = load_manifest(folder, 60, qv_film::sound_names());
    ASSERT_EQ(sounds.size(), qv_film::sound_names().size());
    std::uintmax_t size = 0;
    std::size_t files = 0;
    for (const Sound& sound : sounds) {
        EXPECT_NE(std::ranges::find(qv_film::sound_names(), sound.id), qv_film::sound_names().end()) << sound.id;
        for (const Variant& variant : sound.variants) {
            size += fs::file_size(folder / variant.file);
            ++files;
            const std::string bytes = qv_base::read_file(folder / variant.file).value();
            const auto clip =
                engine::sound::read_ogg({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
            ASSERT_TRUE(clip) << variant.file << ": " << clip.error();
            EXPECT_EQ(clip->channels, sound.range > 0 ? 1 : 2) << variant.file;
            const auto ticks = std::ceil(static_cast<double>(clip->samples.size()) / clip->channels / 800);
            EXPECT_NEAR(ticks, variant.ticks, 1) << variant.file;
            const auto [low, high] = std::ranges::minmax(clip->samples);
            EXPECT_TRUE(low > -32700 && high < 32700) << variant.file << " clips";
        }
    }
    EXPECT_EQ(files, 273u);
    EXPECT_LT(size, 8u << 20);
}

}  // namespace
}  // namespace qv_game::sound
