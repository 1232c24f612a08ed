#include "qv_ai/bot/brain.hpp"

#include <utility>

#include "qv_ai/bot/mind.hpp"
#include "qv_ai/bot/scripted.hpp"
#include "qv_ai/profile/profile.hpp"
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

// A mind of one level.
struct Bot final : Brain {
    Bot(std::shared_ptr<const qv_sim::config::Config> rules, const profile::Profile& numbers, float memory,
        std::uint64_t seed, qv_sim::sim::FighterId fighter)
        : config(std::move(rules)), profile(numbers), mind(new_mind(numbers, ticks(memory), seed, fighter)) {}

    qv_sim::sim::Command think(const qv_sim::sim::Perception& seen, const qv_sim::arena::Arena& arena) override {
        return bot::think(mind, here_at(seen, arena, *config, profile));
    }
    std::optional<Activity> activity() const override { return activity_of(mind); }

    std::shared_ptr<const qv_sim::config::Config> config;
    const profile::Profile& profile;  // all bots of a level read the same numbers, for the sake of the cache
    Mind mind;
};

}  // namespace

std::unique_ptr<Brain> brain_for(Pilot pilot, std::shared_ptr<const qv_sim::config::Config> config,
                                 const profile::Levels& levels, std::uint64_t seed, qv_sim::sim::FighterId fighter) {
    if (pilot <= Pilot::Gunner) return std::make_unique<Scripted>(scripted_brain(pilot, seed, fighter));
    const auto& profile = pilot == Pilot::Easy ? levels.easy : pilot == Pilot::Normal ? levels.normal : levels.hard;
    return std::make_unique<Bot>(std::move(config), profile, levels.memory, seed, fighter);
}

}  // namespace qv_ai::bot
