#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"

namespace qv_cube {

// The seeded random numbers behind scrambles and darkness. The same state gives the same Cube on every machine.
struct Stream {
    std::uint64_t state = 0;

    constexpr std::uint64_t next() { return qv_base::mix64(state += qv_base::splitmix_step); }
    constexpr std::size_t below(std::size_t bound) {
        qv_base::invariant(bound > 0, "bound must be positive");
        return next() % bound;
    }
    constexpr bool coin() { return next() & 1; }
};

}  // namespace qv_cube
