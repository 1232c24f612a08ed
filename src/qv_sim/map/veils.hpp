#pragma once

#include <algorithm>
#include <cstdint>

#include "qv_sim/geom/shape.hpp"

namespace qv_sim::map {

// The cuts beside a layer that is sealed for its turn. Until the turn is done nothing passes them: no body, shot,
// line of sight or route.
struct Veils {
    static constexpr std::uint8_t none = 255;

    std::uint8_t axis = none;
    std::uint8_t low = 0, high = 0;  // numbers of the cuts; equal for an outer layer, which has only one

    explicit operator bool() const { return axis != none; }
    friend bool operator==(Veils, Veils) = default;
};

constexpr Veils veils_beside(int size, std::uint8_t axis, int layer) {
    return {axis, static_cast<std::uint8_t>(std::max(layer, 1)),
            static_cast<std::uint8_t>(std::min(layer + 1, size - 1))};
}

}  // namespace qv_sim::map
