#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>

#include "qv_film/hold.hpp"
#include "qv_film/stage/plan.hpp"
#include "qv_match/host.hpp"

namespace qv_film::stage {

// Sets a scene up in the first tick of the fight and holds it from then on. Where the match has no place for it, the
// match goes on by itself.
struct StageRun : qv_match::Script {
    StageRun(Scene wanted, FighterId eyes, HeldKeys keys) : scene(wanted), player(eyes), hold(std::move(keys)) {}

    bool step(sim::Sim& match, std::span<sim::Command> commands) override;

    StageActor* actor(FighterId fighter);
    Tick tick_of(const sim::Sim& match) const { return qv_base::ticks_between(plan->staged_at, match.tick); }

    Scene scene;
    FighterId player;
    HeldKeys hold;          // keys that the player holds on top of it
    bool is_trial = false;  // only looks for a place, and logs nothing
    std::optional<StagePlan> plan;
    std::string fault;  // why there is no plan

  private:
    void obey_orders(sim::Sim& match, Tick tick);
    void rearm(sim::Sim& match) const;
    sim::Command command_of(const sim::Sim& match, const StageActor& actor, Tick tick) const;
    void hold_keys(const sim::Sim& match, sim::Command& command);

    std::unique_ptr<qv_ai::bot::Brain> holding_;
    sim::Command* held_ = nullptr;  // what the keys are pressed on top of
    sim::Perception seen_;
};

}  // namespace qv_film::stage
