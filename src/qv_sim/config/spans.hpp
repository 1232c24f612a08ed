#pragma once

#include <cstdint>

#include "qv_base/fields.hpp"

// Pairs that a document writes (from, to).
namespace qv_sim::config {

struct Span {
    float from = 0;
    float to = 0;

    bool operator==(const Span&) const = default;
};
QV_RECORD_AS(Span, "", tuple, from, to)

// A whole number from the first to the second, both included.
struct Count {
    std::uint32_t from = 0;
    std::uint32_t to = 0;

    bool operator==(const Count&) const = default;
};
QV_RECORD_AS(Count, "", tuple, from, to)

}  // namespace qv_sim::config
