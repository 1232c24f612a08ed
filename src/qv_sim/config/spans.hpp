#pragma once

#include <cstdint>

// Pairs that a document writes (from, to).
namespace qv_sim::config {

struct Span {
    float from = 0;
    float to = 0;

    bool operator==(const Span&) const = default;
};

// A whole number from the first to the second, both included.
struct Count {
    std::uint32_t from = 0;
    std::uint32_t to = 0;

    bool operator==(const Count&) const = default;
};

}  // namespace qv_sim::config
