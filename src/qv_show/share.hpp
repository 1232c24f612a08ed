#pragma once

#include "qv_base/hash.hpp"

namespace qv_show {

// A hash of the number, from 0 to below 1: for looks that differ from thing to thing and never change.
constexpr float random_share(std::uint64_t number) {
    return static_cast<float>(qv_base::mix64(number) >> 40) / 16777216.0f;
}

}  // namespace qv_show
