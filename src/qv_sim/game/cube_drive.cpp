#include "qv_sim/game/cube_drive.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

using qv_base::add_ticks;
using qv_cube::Move;

namespace {

constexpr std::uint64_t random_twists_domain = 10;

Twist put_on_calendar(Sim& sim, const Twist& twist) {
    auto& calendar = *sim.calendar;
    const auto refuse = [&](std::string_view why, Tick tick) {
        qv_base::invariant_broken(fmt::format("CubeDrive: the twist {} is announced {} {}",
                                              qv_cube::move_name(sim.cube.size, twist.move), why, tick));
    };
    if (twist.announce < calendar.busy_until) refuse("before the one before it is done, on tick", calendar.busy_until);
    if (twist.announce < sim.tick) refuse("in the past, before tick", sim.tick);
    calendar.twists.push_back(twist);
    ++calendar.ordered;
    calendar.busy_until = twist.commit;
    return twist;
}

Tick commit_after(Tick at, Tick duration) {
    qv_base::invariant(at <= qv_base::never - duration, "a twist commits within u32 ticks");
    return at + duration;
}

Twist later(Twist twist, Tick by) {
    for (Tick* tick : {&twist.announce, &twist.warn, &twist.seal, &twist.commit}) *tick = add_ticks(*tick, by);
    return twist;
}

// If a player's turn has delayed the calendar, the rest of the plan comes later, too.
void follow_plan(Sim& sim, Tick until) {
    const auto& plan = sim.mode->plan;
    auto& next = sim.mode->drive.next;
    while (next < plan.scramble.size() + plan.solve.size()) {
        const bool scrambles = next < plan.scramble.size();
        const auto& planned = scrambles ? plan.scramble[next] : plan.solve[next - plan.scramble.size()];
        if (planned.announce > until) return;
        const Tick free_from = std::max(sim.calendar->busy_until, sim.tick);
        put_on_calendar(sim, later(planned, qv_base::ticks_between(planned.announce, free_from)));
        ++next;
    }
}

// The same twist comes at most twice in a row, and none undoes the one before it.
Move pick_move(const Sim& sim, rng::Stream stream) {
    const auto& moves = qv_cube::geometry(sim.cube.size).moves;
    const auto& drive = sim.mode->drive;
    if (!drive.last) return stream.pick(moves);
    const Move last = *drive.last;
    if (drive.before_last != last && stream.below(1000) < drive.repeat_permille) return last;
    auto rest = stream.below(static_cast<std::uint32_t>(moves.size()) - 2);
    for (const Move move : moves)
        if (move != last && move != opposite(last) && rest-- == 0) return move;
    qv_base::invariant_broken("all moves but the last and its inverse are left");
}

// Turns at once.
void order_quick(Sim& sim, Move move, Tick at, Tick duration) {
    qv_base::invariant(duration > 0, "CubeDrive::order_quick: an instant twist");
    put_on_calendar(sim, {move, at, at, at, commit_after(at, duration)});
}

// Commits after the drive's lead.
void order_ahead(Sim& sim, Move move, Tick at) {
    const auto& drive = sim.mode->drive;
    const Tick commit = commit_after(at, drive.lead);
    const Tick seal = commit - drive.rotation;
    put_on_calendar(sim, {move, at, seal - drive.warning, seal, commit});
}

void schedule_random_twists(Sim& sim, Tick until) {
    auto& drive = sim.mode->drive;
    const auto& calendar = *sim.calendar;
    while (calendar.busy_until <= until && calendar.busy_until < drive.end) {
        const Move move = pick_move(sim, rng::Stream::keyed(sim.seed, random_twists_domain, calendar.ordered));
        const Tick at = std::max(calendar.busy_until, sim.tick);
        if (calendar.ordered < drive.quick_count)
            order_quick(sim, move, at, drive.quick_ticks);
        else
            order_ahead(sim, move, at);
        drive.before_last = drive.last;
        drive.last = move;
    }
}

}  // namespace

Twist order_now(Sim& sim, Move move, Tick at) {
    const auto& drive = sim.mode->drive;
    const Tick commit = commit_after(at, drive.warning + drive.rotation);
    return put_on_calendar(sim, {move, at, at, commit - drive.rotation, commit});
}

void insert_twist(Calendar& calendar, const Twist& twist) {
    auto& twists = calendar.twists;
    const auto warns_later = [&](const Twist& other) { return other.warn > twist.announce; };
    Tick end = twist.commit;
    for (auto& other : twists) {
        if (!warns_later(other)) continue;
        const Tick by = qv_base::ticks_between(other.warn, end);
        for (Tick* tick : {&other.warn, &other.seal, &other.commit}) *tick = add_ticks(*tick, by);
        end = other.commit;
    }
    twists.insert(std::ranges::find_if(twists, warns_later), twist);
    calendar.busy_until = std::ranges::max(twists, {}, &Twist::commit).commit;
}

void schedule_twists(Sim& sim, Tick until) {
    follow_plan(sim, until);
    if (sim.mode->drive.at_random) schedule_random_twists(sim, until);
}

}  // namespace qv_sim::game
