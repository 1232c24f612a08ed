#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/struck.hpp"

namespace qv_sim::sim {

// What a grenade lies on.
struct Rest {
    Struck on;
    Vec3 normal;

    friend constexpr bool operator==(const Rest&, const Rest&) = default;
};

struct Grenade {
    std::uint32_t number = 0;
    FighterId owner = no_fighter;
    bool hot = false;
    Vec3 position;
    Vec3 velocity;
    Tick blast_at = 0;
    std::optional<Rest> rest;  // none while it flies

    friend constexpr bool operator==(const Grenade&, const Grenade&) = default;
};

}  // namespace qv_sim::sim
