#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/table.hpp"

// What a line through the arena is drawn for decides what stands in its way.
namespace qv_sim::arena {

enum class For : std::uint8_t { Sight, Sound, Shot, Throw, Blow, Blast, Step };

// Veils, walls and pieces stop every line. Panes, shields and bodies are no part of the arena and stop attacks alone:
// see game/trace.hpp.
struct Meets {
    For purpose;
    float bulge = 0;             // metres that the floor may rise over the line without stopping it
    bool endless_walls = false;  // walls have no top
};
inline constexpr qv_base::Table<For, Meets> what_lines_meet{{
    {.purpose = For::Sight, .bulge = 0.5f},
    {.purpose = For::Sound, .bulge = 0.5f},
    {.purpose = For::Shot},
    {.purpose = For::Throw},
    {.purpose = For::Blow},
    {.purpose = For::Blast, .bulge = 0.5f},
    {.purpose = For::Step, .endless_walls = true},  // however high one jumps, one never gets over them
}};
constexpr const Meets& met_by(For purpose) { return what_lines_meet[purpose]; }

// Whether something is in the way is sooner said than what comes first.
enum class Find : std::uint8_t { Nearest, Any };

}  // namespace qv_sim::arena
