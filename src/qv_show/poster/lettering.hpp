#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The title of the game, built of blocks as the Cube is.
namespace qv_show::poster {

struct TitleBlock {
    float x = 0, y = 0;                 // of its middle, in blocks; the title stands on y = 0
    std::uint32_t letter = 0, row = 0;  // rows count from the top
};

// Letters without a pattern leave a gap.
std::vector<TitleBlock> title_blocks(std::string_view text);
float title_width(std::string_view text);
inline constexpr std::uint32_t title_rows = 7;

// Turns Latin and Cyrillic letters into capitals, and leaves everything else as it is.
std::string capitals(std::string_view text);

}  // namespace qv_show::poster
