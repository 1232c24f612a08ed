#pragma once

#include <memory>
#include <optional>

#include "qv_match/rules.hpp"
#include "qv_match/spec.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/perception.hpp"

namespace qv_netplay {

// Plays its owner's seat of a network match, from what the client knows of it.
class Autopilot {
  public:
    // Without a pilot it presses random keys.
    explicit Autopilot(std::optional<qv_match::Pilot> pilot) : pilot_(pilot) {}

    // May be called any number of times; it thinks once a tick.
    qv_sim::sim::Command command(const qv_sim::sim::Sim& sim, const qv_match::RuleSet& rules,
                                 qv_sim::sim::FighterId own);

  private:
    void press_keys(qv_base::Tick tick);

    std::optional<qv_match::Pilot> pilot_;
    std::unique_ptr<qv_ai::bot::Brain> brain_;
    std::uint64_t match_ = 0;  // the seed of the one that the brain was made for
    qv_sim::sim::Perception perception_;
    std::optional<qv_base::Tick> last_tick_;
    std::uint64_t draws_ = 0;
    qv_sim::sim::Command command_;
};

}  // namespace qv_netplay
