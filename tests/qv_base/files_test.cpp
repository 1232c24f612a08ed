#include "qv_base/files.hpp"

#include <gtest/gtest.h>

#include "own_folder.hpp"

namespace qv_base {

TEST(Files, are_replaced_whole) {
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

}  // namespace qv_base
