#include "qv_base/text.hpp"

#include <gtest/gtest.h>
#include <limits>

namespace qv_base {

TEST(Text, NumbersHaveTheirShortestForm) {
    EXPECT_EQ(number_text(100.0f), "100");
    EXPECT_EQ(number_text(0.1f), "0.1");
    EXPECT_EQ(number_text(0.996), "0.996");
    EXPECT_EQ(number_text(-1e20f), "-100000000000000000000");
    EXPECT_EQ(number_text(-std::numeric_limits<double>::quiet_NaN()), "NaN");
    EXPECT_EQ(number_text(-std::numeric_limits<float>::infinity()), "-inf");
    EXPECT_EQ(number_text(std::numeric_limits<double>::denorm_min()).size(), 326u);
}

TEST(Text, FindsWhatIsNotUtf8) {
    EXPECT_FALSE(utf8_fault("aß€😀"));
    for (const char* text :
         {"ab\x80", "ab\xC0\x80", "ab\xE0\x80\x80", "ab\xED\xA0\x80", "ab\xF4\x90\x80\x80", "ab\xE2\x82"})
        EXPECT_EQ(utf8_fault(text), 2u);
    std::string text;
    for (const char32_t c : {U'a', U'ß', U'€', U'😀'}) append_utf8(text, c);
    EXPECT_EQ(text, "aß€😀");
}

TEST(Text, IsTrimmedOfEveryWhiteSpace) {
    EXPECT_EQ(trimmed(" \t\u00A0a b\u3000\r\n"), "a b");
    EXPECT_EQ(trimmed("\u2003 \u2028"), "");
    EXPECT_EQ(trimmed("\u200B"), "\u200B");  // takes no room, but is no white space
}

TEST(Text, IsCutAtItsPlaceholders) {
    using Pieces = std::vector<std::string_view>;
    EXPECT_EQ(pieces_around_placeholders("Rooms go dark in {}"), (Pieces{"Rooms go dark in ", ""}));
    EXPECT_EQ(pieces_around_placeholders("{}{}"), (Pieces{"", "", ""}));
    EXPECT_EQ(pieces_around_placeholders("{n}"), Pieces{"{n}"});
}

}  // namespace qv_base
