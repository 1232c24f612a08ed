#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

// Which other fighters a player may be shown. First by room: those on the same face of the Cube and, round an edge, in
// the other rooms of the same block. Then by lines of sight, from every point that the viewer could lean or step to
// before the next update.
namespace qv_sim::game {

// Which rooms see each other in one state of the Cube.
struct SightTable {
    std::vector<RoomSet> sees;  // by room
};

// What every viewer of one tick shares.
struct View {
    Tick tick = 0;
    SightTable now;
    std::vector<SightTable> after;  // by twist of the calendar; filled on demand
};
View make_view(const Sim& sim);

inline constexpr std::size_t peek_points = 19;

// What one fighter may be shown. It may move for `horizon` ticks, others may step out of cover for `lead` ticks.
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
// Whose eyes a dead player may watch through: only partners while one of them is in play, else anybody's.
FighterSet spectate_targets(const Sim& sim, FighterId fighter);
bool sees_segment(const Sim& sim, const FighterView& view, Vec3 from, Vec3 to);

}  // namespace qv_sim::game
