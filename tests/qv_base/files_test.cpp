#include "qv_base/files.hpp"

#include <gtest/gtest.h>

#include "own_folder.hpp"

namespace qv_base {

TEST(Files, AreReplacedWhole) {
    const OwnFolder own;
    const std::filesystem::path& folder = own.path;
    const auto file = folder / "a.ron";

    EXPECT_EQ(read_text_file(file).error(), std::errc::no_such_file_or_directory);
    EXPECT_FALSE(replace_file(file, std::string(200'000, 'x')));
    EXPECT_FALSE(replace_file(file, "new\xff"));
    EXPECT_EQ(read_file(file), "new\xff");
    EXPECT_EQ(read_text_file(file).error(), std::errc::illegal_byte_sequence);

    EXPECT_EQ(replace_file(folder, "x"), std::errc::is_a_directory);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1) << "nothing is left beside the file";
}

TEST(Files, KeepTheLinksAndDevicesThatTheyAreWrittenThrough) {
    const OwnFolder own;
    std::filesystem::create_symlink("target", own.path / "link");
    ASSERT_FALSE(replace_file(own.path / "target", "old"));
    EXPECT_FALSE(replace_file(own.path / "link", "new"));
    EXPECT_EQ(read_file(own.path / "target"), "new");
    EXPECT_TRUE(std::filesystem::is_symlink(own.path / "link"));

    std::filesystem::create_symlink("/dev/full", own.path / "full");  // so that a fault here can't harm the device
    EXPECT_EQ(replace_file(own.path / "full", "x"), std::errc::no_space_on_device);
}

}  // namespace qv_base
