#include "qv_sim/game/rewind.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/rewind.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

void set_rewind_depth(Sim& sim, std::uint8_t depth) {
    *sim.rewind = {.depth = depth, .head = 0, .filled = 0, .poses = {}, .saved = {}};
    sim.rewind->poses.resize(depth * sim.fighters.size());
    if (depth > 0) sim.rewind->saved.reserve(sim.fighters.size());
}

void rewind_to(Sim& sim, FighterId shooter, std::uint8_t ticks) {
    auto& rewind = *sim.rewind;
    qv_base::invariant(ticks <= rewind.filled, "nobody sees further back than is remembered");
    if (ticks == 0) return;
    const std::size_t slot = (rewind.depth + rewind.head - ticks) % rewind.depth;
    const Pose* past = rewind.poses.data() + slot * sim.fighters.size();
    rewind.saved.clear();
    for (auto& fighter : sim.fighters) {
        rewind.saved.push_back({fighter.motion, fighter.in_play});
        const Pose& then = past[fighter.number];
        if (fighter.number == shooter) continue;
        fighter.motion = then.motion;
        fighter.in_play = fighter.in_play && then.in_play;  // the dead stay dead
    }
}

void end_rewind(Sim& sim) {
    auto& saved = sim.rewind->saved;
    for (std::size_t i = 0; i < saved.size(); ++i) {
        sim.fighters[i].motion = saved[i].motion;
        sim.fighters[i].in_play = saved[i].in_play;
    }
    saved.clear();
}

void clamp_lags(Sim& sim, TickContext&) {
    for (auto& fighter : sim.fighters) fighter.lag = std::min(fighter.lag, sim.rewind->filled);
}

void store_poses(Sim& sim, TickContext&) {
    auto& rewind = *sim.rewind;
    if (rewind.depth == 0) return;
    Pose* slot = rewind.poses.data() + rewind.head * sim.fighters.size();
    for (const auto& fighter : sim.fighters) *slot++ = {fighter.motion, fighter.in_play};
    rewind.head = static_cast<std::uint8_t>((rewind.head + 1) % rewind.depth);
    if (rewind.filled < rewind.depth) ++rewind.filled;
}

}  // namespace qv_sim::game
