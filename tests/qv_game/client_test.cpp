#include "qv_game/client.hpp"

#include <cstdlib>
#include <gtest/gtest.h>

#include "engine/asset/library.hpp"
#include "own_folder.hpp"
#include "qv_base/files.hpp"

namespace qv_game {
namespace {

struct Client : testing::Test {
    OwnFolder own;
    const std::filesystem::path& folder = own.path;

    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.c_str(), 1); }

    int run(std::vector<std::string> arguments) const {
        std::vector<const char*> raw{"quarvel"};
        for (const std::string& argument : arguments) raw.push_back(argument.c_str());
        return run_client(raw);
    }
    engine::asset::Image picture(const std::string& name) const {
        std::string file = qv_base::read_file(folder / name).value();
        return engine::asset::read_png(engine::asset::bytes_of(file)).value();
    }
};

TEST_F(Client, DrawsTheSameThroughBothBackends) {
    for (const char* backend : {"vulkan", "gl"})
        ASSERT_EQ(run({"--scene", "cube", "--backend", backend, "--size", "160x90", "--frames", "1", "--shot",
                       (folder / backend).string() + ".png"}),
                  0);
    auto a = picture("vulkan.png"), b = picture("gl.png");
    ASSERT_EQ(a.pixels.size(), b.pixels.size());
    std::size_t lit = 0, different = 0;
    for (std::size_t i = 0; i < a.pixels.size(); ++i) {
        lit += a.pixels[i] > 40 && i % 4 != 3;
        different += std::abs(a.pixels[i] - b.pixels[i]) > 12;
    }
    EXPECT_GT(lit, a.pixels.size() / 10);
    EXPECT_LT(different, a.pixels.size() / 200);
}

TEST_F(Client, TheSameCommandLineGivesTheSamePictureOfAMatch) {
    for (const char* name : {"a.png", "b.png"})
        ASSERT_EQ(run({"--at-tick", "700", "--pilots", "normal", "--size", "160x90", "--frames", "2", "--shot",
                       (folder / name).string()}),
                  0);
    EXPECT_EQ(picture("a.png").pixels, picture("b.png").pixels);
}

TEST_F(Client, EndsWithACodeThatSaysWhatHappened) {
    std::string shot = (folder / "a.png").string();
    EXPECT_EQ(run({"--help"}), 0);
    EXPECT_EQ(run({"--frames", "1"}), 2);
    EXPECT_EQ(run({"--cube", "7", "--shot", shot}), 2) << "nobody plays there";
    EXPECT_EQ(run({"--scene", "sky", "--look", "jet", "--shot", shot, "--size", "64x36", "--frames", "1"}), 0);
    EXPECT_EQ(run({"--scene", "cube", "--shot", "/proc/a.png", "--size", "16x16", "--frames", "0"}), 1);
    setenv("QUARVEL_ASSET_ROOT", folder.c_str(), 1);
    EXPECT_EQ(run({"--scene", "cube", "--shot", shot}), 1) << "no assets";
    unsetenv("QUARVEL_ASSET_ROOT");
}

}  // namespace
}  // namespace qv_game
