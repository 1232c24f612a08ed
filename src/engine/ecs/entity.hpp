#pragma once

#include <compare>
#include <cstdint>

namespace engine::ecs {

// An entity of the world. Indices are reused; the generation tells the old entity from the new one.
struct Entity {
    static constexpr std::uint32_t none = 0xFFFFFFFF;

    std::uint32_t index = none;
    std::uint32_t generation = 0;

    explicit constexpr operator bool() const { return index != none; }
    friend constexpr auto operator<=>(Entity, Entity) = default;
};

// Counts the looks at the world, so that each reader knows what is new to it.
using Tick = std::uint64_t;

struct Ticks {
    Tick added = 0, changed = 0;
};

}  // namespace engine::ecs
