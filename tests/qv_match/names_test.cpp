#include "qv_match/names.hpp"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

namespace qv_match {

namespace {

std::vector<std::string> named(std::vector<std::pair<SeatNumber, std::string>> chosen) {
    return seat_names({"Vex", "ACE", "Neo", "Ion"}, chosen);
}

}  // namespace

TEST(BotNames, AreShortDecentAndNeverAlike) {
    std::set<std::string> seen;
    for (std::uint64_t seed = 0; seed < 200; ++seed) {
        std::set<std::string> taken;
        for (std::string name : draw_bot_names(seed, 24)) {
            seen.insert(name);
            EXPECT_GE(name.size(), 3u);
            EXPECT_LE(name.size(), 12u);
            std::ranges::transform(name, name.begin(), [](char c) { return static_cast<char>(std::tolower(c)); });
            EXPECT_TRUE(taken.insert(name).second) << name;
            for (const auto bad : {"88", "69", "1488", "nazi", "drzed", "laluna"})
                EXPECT_EQ(name.find(bad), std::string::npos) << name;
        }
    }
    EXPECT_GT(seen.size(), 3000u);
}

TEST(BotNames, FollowFromTheSeedAlone) {
    EXPECT_EQ(draw_bot_names(0, 4), (std::vector<std::string>{"N0X", "TETSU", "GUST_GUST", "HEX_BOT"}));
    const auto few = draw_bot_names(5, 4), many = draw_bot_names(5, 24);
    EXPECT_TRUE(std::ranges::equal(few, std::span(many).first(4)));
    EXPECT_NE(draw_bot_names(6, 4), few);
    EXPECT_TRUE(draw_bot_names(5, 0).empty());
}

TEST(SeatNames, AddANumberToATakenName) {
    using Names = std::vector<std::string>;
    EXPECT_EQ(named({{0, "Ace"}}), (Names{"Ace2", "ACE", "Neo", "Ion"}));
    EXPECT_EQ(named({{0, "Ace "}}), (Names{"Ace ", "ACE", "Neo", "Ion"}));
    EXPECT_EQ(named({{1, "Ann"}, {2, "ann"}, {3, "ANN"}}), (Names{"Vex", "Ann", "ann2", "ANN3"}));
    EXPECT_EQ(named({{0, ""}, {9, "Bob"}}), (Names{"Vex", "ACE", "Neo", "Ion"}));
    const std::string twenty(20, 'x');
    EXPECT_EQ(named({{0, twenty}, {1, twenty}})[1], "xxxxxxxxxxxxxxx2");
}

TEST(PlayerNames, KeepLettersDigitsAndSingleBlanks) {
    EXPECT_EQ(clean_name("  Ann  Lee!  "), "Ann Lee");
    EXPECT_EQ(clean_name("abcdefghijklmnopqrst"), "abcdefghijklmnop");
    EXPECT_EQ(clean_name("Анна"), "");
}

}  // namespace qv_match
