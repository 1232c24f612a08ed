#pragma once

#include <cstdint>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/units.hpp"

namespace qv_sim::game {

// What an amount of HP a second comes to in this tick, in hundredths. The rest waits for the next tick, so that a whole
// second is exact.
constexpr std::int32_t share_of_second(std::uint32_t hp, std::uint32_t& rest) {
    const std::uint64_t sum = std::uint64_t{hp} * config::health_per_hp + rest;
    rest = static_cast<std::uint32_t>(sum % config::ticks_per_second);
    return qv_base::saturate<std::int32_t>(sum / config::ticks_per_second);
}

// An amount of HP that is given or taken at once.
constexpr std::int32_t hundredths(std::uint32_t hp) {
    return qv_base::saturate<std::int32_t>(std::uint64_t{hp} * config::health_per_hp);
}

}  // namespace qv_sim::game
