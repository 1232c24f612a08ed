#pragma once

#include <algorithm>

#include "qv_show/screen_parts.hpp"

namespace qv_show {

// The name of a player in a room. A long one is a little smaller than the others, or truncated.
inline void draw_player_name(engine::ui::Tree& tree, std::string_view name, float size, float width) {
    size = std::max(parts::fitting_size(name, size, width), 0.85f * size);
    tree.text(engine::text::sans().fit(name, size, width), {.size = size, .wraps = false});
}

}  // namespace qv_show
