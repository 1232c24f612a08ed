#include "qv_game/battle/watching.hpp"

#include <algorithm>
#include <ranges>
#include <utility>

#include "qv_show/happened.hpp"
#include "qv_sim/game/view.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

constexpr Tick own_pause = 120, other_pause = 90;  // ticks that the view stays with the dead

std::optional<FighterId> killer_of(std::span<const TimedEvent> log, FighterId fighter) {
    for (const TimedEvent& happened : std::views::reverse(log)) {
        const auto* died = std::get_if<Died>(&happened.event);
        if (died == nullptr || died->fighter != fighter) continue;
        if (died->cause.by_fighter() && died->cause.fighter != fighter) return died->cause.fighter;
        return {};
    }
    return {};
}

std::optional<FighterId> next_of(const FighterSet& eyes, const Sim& sim, FighterId from, int step) {
    const int count = static_cast<int>(sim.fighters.size());
    for (int i = 1; i <= count; ++i) {
        const Fighter& at = sim.fighters[static_cast<std::size_t>(((from.value + step * i) % count + count) % count)];
        if (eyes.has(at.number) && at.is_alive()) return at.number;
    }
    return {};
}

}  // namespace

void watch(Watching& watching, const Sim& sim, std::span<const TimedEvent> log, FighterId player,
           const WatchWish& wish) {
    const bool own_alive = sim.fighters[player].is_alive();
    if (own_alive && !watching.asked) {
        watching = {.fast_after_death = watching.fast_after_death};
        return;
    }
    if (!own_alive && std::exchange(watching.fast_after_death, false)) watching.fast = true;
    if (wish.faster && !own_alive) watching.fast = !watching.fast;
    if (sim.results) watching.fast = false;  // there is nothing left to skip

    const FighterId viewed = watching.fighter.value_or(player);
    if (sim.fighters[viewed].is_alive())
        watching.lost_at.reset();
    else if (!watching.lost_at)
        watching.lost_at = sim.fighters[viewed].died_at.value_or(sim.tick);

    const Tick pause = viewed == player ? own_pause : other_pause;
    const bool over = watching.lost_at && sim.tick - *watching.lost_at >= pause;
    const FighterSet eyes = qv_sim::game::spectate_targets(sim, player);
    std::optional<FighterId> next;
    if (wish.step != 0 && (viewed != player || over)) {
        next = next_of(eyes, sim, viewed, wish.step);
    } else if (over && !sim.results) {
        next = killer_of(log, viewed);
        if (!next || !eyes.has(*next) || !sim.fighters[*next].is_alive()) next = next_of(eyes, sim, viewed, 1);
    }
    if (!next) return;
    watching.fighter = next;
    watching.lost_at.reset();
}

bool can_watch_others(const Sim& sim, FighterId player, FighterId viewed) {
    return !(qv_sim::game::spectate_targets(sim, player) - FighterSet{viewed}).empty();
}

}  // namespace qv_game
