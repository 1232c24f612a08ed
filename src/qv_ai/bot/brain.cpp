#include "qv_ai/bot/brain.hpp"

#include <algorithm>

#include "qv_ai/bot/scripted.hpp"
#include "qv_sim/sim/command.hpp"

namespace qv_ai::bot {

namespace {

struct Scripted final : Brain {
    explicit Scripted(ScriptedBrain brain) : script(brain) {}
    qv_sim::sim::Command think(const qv_sim::sim::Perception& seen, const qv_sim::arena::Arena&) override {
        return bot::think(script, seen);
    }

    ScriptedBrain script;
};

}  // namespace

std::unique_ptr<Brain> brain_for(Pilot pilot, std::shared_ptr<const qv_sim::config::Config>, const profile::Levels&,
                                 std::uint64_t seed, qv_sim::sim::FighterId fighter) {
    return std::make_unique<Scripted>(scripted_brain(std::min(pilot, Pilot::Gunner), seed, fighter));
}

}  // namespace qv_ai::bot
