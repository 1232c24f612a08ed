#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "qv_ai/bot/pilot.hpp"
#include "qv_base/vec.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_ai::profile {
struct Levels;
}

// The bots, which play the seats without a player.
namespace qv_ai::bot {

// What a bot is doing, for labels and traces.
struct Activity {
    std::string_view name;
    bool waiting = false;  // it stands on purpose
    std::optional<qv_sim::sim::Room> room;
    std::optional<qv_base::Vec3> aim;
    std::optional<qv_sim::sim::FighterId> target;
    std::string_view detail;  // only for traces
};

struct Brain {
    virtual ~Brain() = default;
    // Has to be called in every tick, even while its fighter is out of play.
    virtual qv_sim::sim::Command think(const qv_sim::sim::Perception& seen, const qv_sim::arena::Arena& arena) = 0;
    virtual std::optional<Activity> activity() const { return {}; }
};

// The same seed, fighter and perceptions give the same behaviour everywhere. The levels have to outlive the brain.
std::unique_ptr<Brain> brain_for(Pilot pilot, std::shared_ptr<const qv_sim::config::Config> config,
                                 const profile::Levels& levels, std::uint64_t seed, qv_sim::sim::FighterId fighter);

}  // namespace qv_ai::bot
