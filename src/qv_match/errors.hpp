#pragma once

#include <cstdint>
#include <string>

namespace qv_match {

// Why a spec can't be read, or why no match can be made from it.
enum class HostFault : std::uint8_t {
    not_a_spec,
    format,
    undecodable,
    map,
    mode,
    mode_cube,
    settings,
    mode_teams,
    seat_count,
    seat_taken,
    race_full,
};

struct HostError {
    HostFault fault{};
    std::string text;

    friend bool operator==(const HostError&, const HostError&) = default;
};

}  // namespace qv_match
