#include "qv_netplay/autopilot.hpp"

#include "qv_base/hash.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_netplay {

using namespace qv_sim::sim;

Command Autopilot::command(const Sim& sim, const qv_match::RuleSet& rules, FighterId own) {
    constexpr std::uint64_t mind = 0x4155544F50494C54;
    if (last_tick_ == sim.tick) return command_;
    last_tick_ = sim.tick;
    if (!pilot_) {
        press_keys(sim.tick);
        return command_;
    }
    if (!brain_ || match_ != sim.seed) {
        match_ = sim.seed;
        brain_ = qv_ai::bot::brain_for(*pilot_, rules.config, rules.levels(sim.mode->kind, sim.cube.size),
                                       sim.seed ^ mind, own);
        perception_ = {};
    }
    command_ = {};
    if (!sim.fighters[own].is_alive()) return command_;
    qv_sim::game::perceive(sim, own, perception_);
    command_ = brain_->think(perception_, *sim.arena);
    return command_;
}

void Autopilot::press_keys(qv_base::Tick tick) {
    constexpr qv_base::Tick every = 30;
    if (tick % every != 0) return;
    const auto draw = [&] { return qv_base::mix64(draws_ += qv_base::splitmix_step); };
    const auto step = [&] { return static_cast<float>(draw() % 3) - 1; };
    const auto half = [&] { return static_cast<std::int16_t>(draw()); };
    command_ = {};
    command_.look = qv_sim::state::unpack_direction({half(), half()});
    command_.wish = {step(), step()};
    command_.jump = draw() % 8 == 0;
    command_.reload = draw() % 16 == 0;
    command_.fire = draw() % 2 == 0;
    command_.use_ability = draw() % 10 == 0;
    command_.ability = static_cast<qv_sim::config::Ability>(draw() % 6);
}

}  // namespace qv_netplay
