#pragma once

#include <cstdint>

namespace qv_sim::sim {

// What a shot, a beam or a bouncing grenade hit.
enum class StruckKind : std::uint8_t {
    nothing,
    floor,
    cut_plane,  // the veil of a turning layer
    seam_wall,
    fence,  // over a ridge, or the pane of a barrier
    piece,  // of the room's furnishing
    fighter,
    photon_shield,
    guardian,
    guardian_shield,
    helper,
};

struct Struck {
    StruckKind kind = StruckKind::nothing;
    std::uint16_t number = 0;  // of the piece, fighter, guardian or helper; a shield has its holder's

    friend constexpr bool operator==(Struck, Struck) = default;
};

}  // namespace qv_sim::sim
