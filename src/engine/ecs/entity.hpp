#pragma once

#include <compare>
#include <cstdint>

namespace engine::ecs {

// A thing of the world. Its index is used again after its end; the generation tells the old thing from the new one.
struct Entity {
    static constexpr std::uint32_t none = 0xFFFFFFFF;

    std::uint32_t index = none;
    std::uint32_t generation = 0;

    explicit constexpr operator bool() const { return index != none; }
    friend constexpr auto operator<=>(Entity, Entity) = default;
};

// Counts every look at the world, so that each looker knows what is new to it.
using Tick = std::uint64_t;

struct Ticks {
    Tick added = 0, changed = 0;
};

}  // namespace engine::ecs
