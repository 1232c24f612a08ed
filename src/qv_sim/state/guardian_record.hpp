#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_sim::state {

// Every player knows every guardian.
using GuardianRecord = std::array<std::uint8_t, 44>;
GuardianRecord write_guardian(const Guardian& guardian);
std::optional<Guardian> read_guardian(std::span<const std::uint8_t> record);
void put_guardian(Sim& sim, const Guardian& seen);
void extrapolate_guardians(Sim& sim);  // a tick without an update: they keep their velocity

}  // namespace qv_sim::state
