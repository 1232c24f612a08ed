#pragma once

#include <array>
#include <cstdint>

namespace qv_match {

// What a fighter wears: for each look slot of its race, the number of the variant.
struct Look {
    std::array<std::uint8_t, 8> variants{};

    friend bool operator==(const Look&, const Look&) = default;
};

}  // namespace qv_match
