#include "engine/asset/library.hpp"

#include <fstream>
#include <gtest/gtest.h>

#include "own_folder.hpp"

namespace engine::asset {
namespace {

struct LibraryTest : testing::Test {
    OwnFolder own;
    const std::filesystem::path& folder = own.path;

    void SetUp() override {
        auto png = write_png(1, 1, std::vector<std::uint8_t>{9, 8, 7}).value();
        std::ofstream(folder / "a.png").write(reinterpret_cast<const char*>(png.data()), static_cast<int>(png.size()));
        std::ofstream(folder / "bad.png") << "nothing";
        std::ofstream(folder / "empty");
    }
};

TEST_F(LibraryTest, LoadsInTheBackground) {
    Library library(folder);
    auto good = library.load<Image>("a.png"), bad = library.load<Image>("bad.png"), none = library.load<Image>("x.png");
    EXPECT_EQ(library.load<Image>("a.png"), good);
    auto made = library.make<Image>([] { return Image{.width = 7}; });
    EXPECT_EQ(good.get(), nullptr);
    while (library.loading() > 0) {
        library.deliver();
        std::this_thread::yield();
    }
    ASSERT_NE(good.get(), nullptr);
    EXPECT_EQ(made.get()->width, 7U);
    EXPECT_EQ(good.get()->pixels, (std::vector<std::uint8_t>{9, 8, 7, 255}));
    EXPECT_EQ(bad.asset().state, LoadState::failed);
    EXPECT_EQ(none.asset().error, "No such file or directory");
}

TEST_F(LibraryTest, ReadsBytesAtOnce) {
    Library library(folder);
    EXPECT_EQ(library.read_bytes("empty").value().size(), 0U);
    EXPECT_EQ(library.read_bytes("none").error(), "none: No such file or directory");
    EXPECT_EQ(library.read_bytes("").error(), ": Is a directory");
}

TEST_F(LibraryTest, MayEndWhileItLoads) {
    Library library(folder);
    for (int i = 0; i < 50; ++i) library.load<Image>("a.png" + std::string(static_cast<std::size_t>(i), '/'));
}

}  // namespace
}  // namespace engine::asset
