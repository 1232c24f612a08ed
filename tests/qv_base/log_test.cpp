#include "qv_base/log.hpp"

#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace qv_base {

TEST(Log, LinesAtTheirTargetsLevelGoToEverySink) {
    static std::vector<std::string> lines;  // a sink stays until the program ends
    add_log_sink([](LogLevel, std::string_view, std::string_view line) { lines.emplace_back(line); });
    set_log_level("test::quiet", LogLevel::error);

    Log{"test"}.info("{} rooms", 24);
    Log{"test"}.debug("nothing");
    Log{"test::quiet::deep"}.warning("nothing");
    Log{"test::quiet"}.error("it {}", "broke");
    set_log_level("", LogLevel::off);

    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].substr(lines[0].find(" info")), " info test: 24 rooms\n");
    EXPECT_EQ(lines[1].substr(lines[1].find(" error")), " error test::quiet: it broke\n");
}

TEST(Log, LevelsAreReadFromAText) {
    static std::vector<std::string> said;
    add_log_sink([](LogLevel, std::string_view target, std::string_view) { said.emplace_back(target); });
    EXPECT_EQ(set_log_levels("error,test::loud=debug,test::odd=much,warning,"), "test::odd=much");

    Log{"test"}.info("nothing");
    Log{"test"}.warning("a door is missing");
    Log{"test::loud::deep"}.debug("a door was looked for");
    EXPECT_EQ(said, (std::vector<std::string>{"test", "test::loud::deep"}));
    EXPECT_EQ(set_log_levels("off,test::loud=off"), std::nullopt);
}

}  // namespace qv_base
