#pragma once

#include <cstdint>

#include "qv_ai/bot/pilot.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_ai::bot {

// The brain of the first three pilots, for test matches and films. It looks at nobody: it turns at random, walks on,
// and as a gunner fires bursts. The same seed and fighter give the same behaviour.
struct ScriptedBrain {
    Pilot pilot = Pilot::Idle;
    qv_sim::rng::Stream stream;
    std::uint32_t turn_left = 0;   // ticks until it takes another direction
    std::uint32_t burst_left = 0;  // ticks that it goes on firing
};
ScriptedBrain scripted_brain(Pilot pilot, std::uint64_t seed, qv_sim::sim::FighterId fighter);

qv_sim::sim::Command think(ScriptedBrain& brain, const qv_sim::sim::Perception& perception);

}  // namespace qv_ai::bot
