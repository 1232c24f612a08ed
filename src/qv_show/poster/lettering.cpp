#include "qv_show/poster/lettering.hpp"

#include <array>

namespace qv_show::poster {

namespace {

constexpr std::uint32_t columns = 5, gap = 1, blank = 3;

struct Pattern {
    char letter;
    std::array<std::string_view, title_rows> rows;
};
constexpr Pattern patterns[] = {
    {'Q', {".###.", "#...#", "#...#", "#...#", "#.#.#", "#..#.", ".##.#"}},
    {'U', {"#...#", "#...#", "#...#", "#...#", "#...#", "#...#", ".###."}},
    {'A', {".###.", "#...#", "#...#", "#####", "#...#", "#...#", "#...#"}},
    {'R', {"####.", "#...#", "#...#", "####.", "#.#..", "#..#.", "#...#"}},
    {'V', {"#...#", "#...#", "#...#", "#...#", "#...#", ".#.#.", "..#.."}},
    {'E', {"#####", "#....", "#....", "####.", "#....", "#....", "#####"}},
    {'L', {"#....", "#....", "#....", "#....", "#....", "#....", "#####"}},
};

const Pattern* pattern_of(char letter) {
    for (const Pattern& pattern : patterns)
        if (pattern.letter == letter || pattern.letter + ('a' - 'A') == letter) return &pattern;
    return nullptr;
}

// Calls back for every letter with its pattern and the column where it begins.
std::uint32_t for_each_letter(std::string_view text, auto&& letter) {
    std::uint32_t column = 0;
    for (std::uint32_t i = 0; i < text.size(); ++i) {
        if (i > 0) column += gap;
        const Pattern* pattern = pattern_of(text[i]);
        if (pattern != nullptr) letter(i, *pattern, column);
        column += pattern != nullptr ? columns : blank;
    }
    return column;
}

}  // namespace

std::vector<TitleBlock> title_blocks(std::string_view text) {
    std::vector<TitleBlock> blocks;
    for_each_letter(text, [&](std::uint32_t letter, const Pattern& pattern, std::uint32_t start) {
        for (std::uint32_t row = 0; row < title_rows; ++row)
            for (std::uint32_t column = 0; column < columns; ++column)
                if (pattern.rows[row][column] == '#')
                    blocks.push_back({.x = static_cast<float>(start + column) + 0.5f,
                                      .y = static_cast<float>(title_rows - row) - 0.5f,
                                      .letter = letter,
                                      .row = row});
    });
    return blocks;
}

float title_width(std::string_view text) {
    return static_cast<float>(for_each_letter(text, [](auto&&...) {}));
}

std::string capitals(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if (byte < 0xC0 || byte >= 0xE0 || i + 1 == text.size()) {
            out += byte >= 'a' && byte <= 'z' ? static_cast<char>(byte - 32) : text[i];
            continue;
        }
        // A character of two bytes: small letters become capitals, Latin and Cyrillic ones.
        std::uint32_t letter = (byte & 0x1FU) << 6 | (static_cast<unsigned char>(text[++i]) & 0x3FU);
        const auto between = [&](std::uint32_t first, std::uint32_t last) { return letter >= first && letter <= last; };
        if ((between(0xE0, 0xFE) && letter != 0xF7) || between(0x430, 0x44F)) letter -= 0x20;
        if (between(0x450, 0x45F)) letter -= 0x50;
        out += static_cast<char>(0xC0 | letter >> 6);
        out += static_cast<char>(0x80 | (letter & 0x3F));
    }
    return out;
}

}  // namespace qv_show::poster
