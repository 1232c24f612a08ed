#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/table.hpp"

// The purpose of a line through the arena decides what blocks it.
namespace qv_sim::arena {

enum class For : std::uint8_t { Sight, Sound, Shot, Throw, Blow, Blast, Step };

// Veils, walls and pieces block every line. Panes, shields and bodies are not part of the arena and only block attacks:
// see game/trace.hpp.
struct LineRules {
    For purpose;
    float bulge = 0;             // metres that the floor may rise above the line without blocking it
    bool endless_walls = false;  // walls have no top
};
inline constexpr qv_base::Table<For, LineRules> line_rules_table{{
    {.purpose = For::Sight, .bulge = 0.5f},
    {.purpose = For::Sound, .bulge = 0.5f},
    {.purpose = For::Shot},
    {.purpose = For::Throw},
    {.purpose = For::Blow},
    {.purpose = For::Blast, .bulge = 0.5f},
    {.purpose = For::Step, .endless_walls = true},  // nobody can jump over them
}};
constexpr const LineRules& line_rules(For purpose) { return line_rules_table[purpose]; }

// `Any` stops at the first obstacle that it finds, which is faster than looking for the nearest.
enum class Find : std::uint8_t { Nearest, Any };

}  // namespace qv_sim::arena
