#include "engine/text/font.hpp"

#include <algorithm>
#include <gtest/gtest.h>

namespace engine::text {
namespace {

TEST(Font, MeasuresAndCutsText) {
    const Font& font = sans();
    EXPECT_NEAR(font.width("Aa", 1000), 1311, 1);
    EXPECT_NEAR(font.width("Ж↑", 1000), font.advance(U'Ж') * 1000 + 822, 1);
    for (const char32_t sign : U"↑↓←→▲▼◀▶↺↻‹›·—✓×°№ёЁ⌫")
        EXPECT_TRUE(sign == 0 || font.has(sign)) << std::uint32_t{sign};

    const float whole = font.width("World", 20);
    EXPECT_EQ(font.fit("World", 20, whole), "World");
    EXPECT_EQ(font.fit("World", 20, whole - 0.1f), "Wor…");
    EXPECT_EQ(font.fit("Ёлка", 20, font.width("Ё…", 20)), "Ё…");
    EXPECT_EQ(font.fit("World", 20, 1), "…");
}

std::vector<std::string> lines_of(std::string_view words, float wrap_at) {
    std::vector<std::string> found;
    for (Lines lines(sans(), words, 10, wrap_at); lines.next();) found.emplace_back(lines.words());
    return found;
}

TEST(Font, BreaksLinesAtBlanksAndEnds) {
    using Texts = std::vector<std::string>;
    const float room = sans().width("one two", 10);
    EXPECT_EQ(lines_of("one two three", room), (Texts{"one two", "three"}));
    EXPECT_EQ(lines_of("one two three", room - 1), (Texts{"one", "two", "three"}));
    EXPECT_EQ(lines_of("one\n\ntwo three", no_wrap), (Texts{"one", "", "two three"}));
    EXPECT_EQ(lines_of("unbreakable", 1), (Texts{"unbreakable"}));
    EXPECT_EQ(lines_of("", room), (Texts{""}));
    EXPECT_EQ(lines_of("for 15 мин, or 8 metres", 1), (Texts{"for", "15 мин,", "or", "8", "metres"}));
    EXPECT_EQ(sans().extent("one two three", 10, room), (Vec2{room, 20}));
}

TEST(Font, ReadsBrokenTextByteByByte) {
    std::string_view words = "é\xC3(\xFF…\xE2\x80";
    std::u32string read;
    while (!words.empty()) read += take_character(words);
    EXPECT_EQ(read, U"é\uFFFD(\uFFFD…\uFFFD\uFFFD");
}

TEST(Font, DrawsLetters) {
    Glyph letter;
    sans().draw(U'l', 20, 0, letter);
    EXPECT_GT(letter.height, 13U);
    EXPECT_EQ(letter.cover.size(), letter.width * letter.height);
    EXPECT_EQ(*std::ranges::max_element(letter.cover), 255);
    sans().draw(U' ', 20, 0, letter);
    EXPECT_TRUE(letter.cover.empty());

    const std::vector<std::uint8_t> junk(100);
    EXPECT_FALSE(Font::read(junk).has_value());
}

}  // namespace
}  // namespace engine::text
