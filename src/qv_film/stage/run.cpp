#include "qv_film/stage/run.hpp"

#include <algorithm>

#include "qv_base/log.hpp"
#include "qv_film/run.hpp"
#include "qv_film/stage/catalogue.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_film::stage {
namespace {

using namespace qv_sim;

constexpr qv_base::Log log{"qv_film::stage"};

// "grass-self" is GrassSelf in messages.
std::string type_name(Scene scene) {
    std::string name;
    bool capital = true;
    for (const char c : qv_base::name_of(scene)) {
        if (c != '-') name += capital ? static_cast<char>(c - 32) : c;
        capital = c == '-';
    }
    return name;
}

// Returns the command that is there already.
struct PassThroughBrain final : qv_ai::bot::Brain {
    explicit PassThroughBrain(sim::Command* const& held) : command(held) {}
    sim::Command think(const sim::Perception&, const arena::Arena&) override { return *command; }

    sim::Command* const& command;
};

const StageOrder* order_of(const StagePlan& plan, FighterId fighter, Tick tick) {
    const StageOrder* latest = nullptr;
    for (const StageOrder& order : plan.orders)
        if (order.fighter == fighter && order.tick <= tick) latest = &order;
    return latest;
}

}  // namespace

StageActor* StageRun::actor(FighterId fighter) {
    const auto found = std::ranges::find(plan->actors, fighter, &StageActor::fighter);
    return found == plan->actors.end() ? nullptr : &*found;
}

bool StageRun::step(sim::Sim& match, std::span<sim::Command> commands) {
    if (!fault.empty()) return false;
    if (!plan) {
        if (match.tick < match.mode->plan.scramble_end) return false;
        auto made = set_up(match, scene, player);
        if (!made) {
            fault = std::move(made.error());
            if (!is_trial) log.warning("--stage {}: {}; the match goes on unstaged", type_name(scene), fault);
            return false;
        }
        plan = std::move(*made);
        if (!is_trial)
            for (const std::string& note : plan->notes) log.info("{}", note);
    }

    const Tick tick = tick_of(match);
    obey_orders(match, tick);
    if (plan->loop) plan->loop(*this, match, tick);
    rearm(match);
    std::ranges::fill(commands, sim::Command{});
    for (const StageActor& actor : plan->actors)
        if (match.fighters[actor.fighter].is_alive()) commands[actor.fighter] = command_of(match, actor, tick);
    if (plan->keys) plan->keys(*this, match, tick, commands);
    if (hold.presses_keys()) hold_keys(match, commands[player]);
    return true;
}

void StageRun::obey_orders(sim::Sim& match, Tick tick) {
    const Scout scout(match);
    for (const StageOrder& order : plan->orders) {
        const StageActor* moved = order.at && order.tick == tick ? actor(order.fighter) : nullptr;
        if (!moved) continue;
        const Vec3 floor = scout.floor(*order.at);
        game::put_fighter(match, order.fighter, floor, moved->target - floor);
    }
    for (StageActor& actor : plan->actors)
        if (actor.spot) actor.target = point_in_room(*match.arena, match.cube, *actor.spot->room, actor.spot->at);
}

// A shooter never runs dry.
void StageRun::rearm(sim::Sim& match) const {
    for (const StageActor& actor : plan->actors) {
        if (!actor.fires || *actor.fires == Weapon::Sword || !match.fighters[actor.fighter].is_alive()) continue;
        const auto& gun = *match.fighters[actor.fighter].gun(*actor.fires);
        if (!gun || gun->loaded + gun->reserve == 0) arm(match, actor.fighter, *actor.fires);
    }
}

sim::Command StageRun::command_of(const sim::Sim& match, const StageActor& actor, Tick tick) const {
    const auto& fighter = match.fighters[actor.fighter];
    const StageOrder* order = order_of(*plan, actor.fighter, tick);
    const auto fires = order ? order->fires : actor.fires;
    sim::Command command{.wish = {actor.strafe, actor.walks ? 1.0f : 0.0f},
                         .look = unit(actor.target - game::eyes(match, fighter)),
                         .crouch = order && order->crouch};
    if (!fires) return command;
    const auto* gun = fighter.gun(*fires);
    command.fire = !gun || (*gun && (*gun)->loaded > 0);
    command.reload = !command.fire;
    return command;
}

void StageRun::hold_keys(const sim::Sim& match, sim::Command& command) {
    if (!holding_) holding_ = with_held_keys(std::make_unique<PassThroughBrain>(held_), hold);
    held_ = &command;
    game::perceive(match, player, seen_);
    command = holding_->think(seen_, *match.arena);
}

}  // namespace qv_film::stage
