#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

// What may be shown of the others. Rooms first: one sees its own face of the Cube and, round an edge, the other rooms
// of its block. Then lines from the places to which a viewer could lean or step before it hears more.
namespace qv_sim::game {

// Which rooms see each other on one state of the Cube.
struct SightTable {
    std::vector<RoomSet> sees;  // by room
};

// What every viewer of one tick shares.
struct View {
    Tick tick = 0;
    SightTable now;
    std::vector<SightTable> after;  // each twist of the calendar; empty until somebody asks
};
View make_view(const Sim& sim);

inline constexpr std::size_t peek_points = 19;

// What one fighter may be shown. `horizon` ticks ahead it might see, `lead` ticks ahead others might step out.
struct FighterView {
    FighterId fighter = no_fighter;
    RoomSet rooms;
    bool twist_seen = false;
    Vec3 eye, up, look, velocity;
    Room room = 0;
    float reach = 0;  // metres that a fighter runs within the horizon, and within the lead
    float lead_reach = 0;
    float lead_seconds = 0;

    // Where it could lean or step to, worked out when first needed.
    mutable std::uint8_t peeked = 0;
    mutable std::uint32_t usable = 0;
    mutable std::array<Vec3, peek_points> peeks{};
    mutable std::array<float, peek_points> cones{};
};
FighterView view_of(const Sim& sim, View& view, FighterId fighter, Tick horizon, Tick lead);

bool shows(const Sim& sim, const FighterView& view, FighterId fighter);
// Whom one may look on through: once dead only partners, while one of them is in play.
FighterSet eyes_for(const Sim& sim, FighterId fighter);
bool sees_segment(const Sim& sim, const FighterView& view, Vec3 from, Vec3 to);

}  // namespace qv_sim::game
