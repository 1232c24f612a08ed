#include <algorithm>

#include "qv_ai/bot/cover.hpp"
#include "qv_ai/bot/fight.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/nav/grid.hpp"

// Out into the line of fire, a shot or two, and back into cover.
namespace qv_ai::bot {

namespace {

using Phase = Peek::Phase;
constexpr std::uint8_t most_peeks = 2;

Tick pause(Mind& mind, const Here& here) {
    const Tick least = ticks(here.profile.peek_hide_min), most = ticks(here.profile.peek_hide_max);
    return least + mind.draws.fight.below(qv_base::ticks_between(least, most) + 1);
}

void hide(Mind& mind, const Here& here, Tick time) {
    mind.combat.peek.phase = Phase::hidden;
    mind.combat.peek.until = here.now() + time;
}

void step_out(Mind& mind, const Here& here) {
    auto& peek = mind.combat.peek;
    const bool coin = mind.draws.fight.coin();
    const std::uint32_t shots = 1 + mind.draws.fight.below(std::max(here.profile.peek_shots, 1u));
    peek.side = peek.times == 0 ? coin : 1 - peek.side;
    if (!peek.out[peek.side]) peek.side = 1 - peek.side;
    const auto* gun = here.config.weapons.firearm(here.self().in_hand);
    peek.phase = Phase::out;
    peek.since = here.now();
    peek.shots = gun && gun->automatic ? 3 : shots;
    peek.shots_before = here.self().shots;
    peek.saw = false;
}

void end(Peek& peek, Tick now) {
    peek.phase = Phase::none;
    peek.used = peek.cover;
    peek.used_until = now + 600;
}

// The legs stop a little short of a place, and a step out of cover is hardly longer than that, so they head past it.
Spot overshoot(const Here& here, const Spot& from, const Spot& to) {
    const Vec2 way = to.at - from.at;
    const Spot past{to.room, to.at + way * (arrival_radius / std::max(length(way), 0.1f))};
    const auto& grid = *here.site.arena.grids[to.room];
    return qv_sim::nav::on_floor(grid, past.at) && qv_sim::nav::free_at(grid, past.at) ? past : to;
}

bool goes_back(const Mind& mind, const Here& here) {
    const auto& peek = mind.combat.peek;
    return here.self().shots - peek.shots_before >= peek.shots || hit_within(mind.memory, here.now(), 18) ||
           here.now() - peek.since >= ticks(here.profile.peek_out_max);
}

}  // namespace

bool start_peek(Mind& mind, const Here& here, const Duel& duel, const Spot& cover) {
    auto& peek = mind.combat.peek;
    if (here.now() < peek.used_until && peek.used.room == cover.room && length(peek.used.at - cover.at) < 3)
        return false;
    const auto out = peek_spots(here, cover, duel.target);
    if (!out[0] && !out[1]) return false;
    peek.cover = cover;
    peek.out = out;
    peek.times = 0;
    hide(mind, here, pause(mind, here) / 2);
    return true;
}

std::optional<Spot> peek(Mind& mind, const Here& here, bool sees_target) {
    auto& peek = mind.combat.peek;
    peek.saw |= sees_target;
    if (peek.phase == Phase::out && goes_back(mind, here)) {
        ++peek.times;
        hide(mind, here, pause(mind, here));
        if (!peek.saw) end(peek, here.now());  // the target is gone, so no second look
    }
    const bool in_vain = is_frozen(mind, here);
    if (peek.phase == Phase::out && in_vain) end(peek, here.now());
    if (peek.phase == Phase::hidden && (here.now() >= peek.until || in_vain)) {
        if (peek.times < most_peeks)
            step_out(mind, here);
        else
            end(peek, here.now());
    }
    if (peek.phase == Phase::none) return {};
    if (peek.phase == Phase::out) return overshoot(here, peek.cover, *peek.out[peek.side]);
    return peek.times == 0 ? peek.cover : overshoot(here, *peek.out[peek.side], peek.cover);
}

}  // namespace qv_ai::bot
