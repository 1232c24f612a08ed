#include "qv_sim/game/calendar.hpp"

#include <algorithm>
#include <limits>

#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/layer.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

void turn_layers(Sim& sim, TickContext& tick) {
    auto& twists = sim.calendar->twists;
    bool turned = false;
    for (const auto& twist : twists) {
        if (twist.commit > sim.tick) continue;
        turn_layer_contents(sim, tick, twist.move);
        qv_cube::turn(sim.cube, twist.move);
        turned = true;
    }
    if (!turned) return;
    reroute_guardians(sim);
    std::erase_if(twists, [&](const Twist& twist) { return twist.commit <= sim.tick; });
    sim.calendar->forecast.due = sim.tick;
}

void darken_rooms(Sim& sim) {
    auto& blackouts = sim.calendar->blackouts;
    const auto is_due = [&](const Blackout& blackout) { return blackout.at <= sim.tick; };
    if (std::ranges::none_of(blackouts, is_due)) return;
    for (const auto& blackout : blackouts) {
        if (!is_due(blackout)) continue;
        if (sim.darkened < std::numeric_limits<std::uint8_t>::max()) ++sim.darkened;
        sim.lit -= blackout.rooms;
        sim.events.push_back(RoomsDark{blackout.step, blackout.rooms});
    }
    std::erase_if(blackouts, is_due);
}

void report_phase_change(Sim& sim) {
    const auto& plan = sim.mode->plan;
    const auto phase = mode::phase_at(plan, sim.tick);
    if (phase == mode::phase_at(plan, sim.tick - 1)) return;
    sim.events.push_back(PhaseChanged{phase});
    if (phase == MatchPhase::sudden_death) sim.events.push_back(SuddenDeath{});
}

}  // namespace

void announce(Sim& sim) {
    const auto& calendar = *sim.calendar;
    for (const auto& twist : calendar.twists)
        if (twist.announce == sim.tick) sim.events.push_back(TwistAnnounced{twist.move, twist.commit});
    for (const auto& blackout : calendar.blackouts)
        if (blackout.announce == sim.tick) sim.events.push_back(BlackoutAnnounced{blackout.step, blackout.rooms});
    for (const auto& twist : calendar.twists) {
        if (twist.warn == sim.tick) sim.events.push_back(TwistWarning{twist.move});
        if (twist.seal == sim.tick) sim.events.push_back(TwistTurning{twist.move});
    }
    for (const auto& blackout : calendar.blackouts)
        if (blackout.flicker == sim.tick) sim.events.push_back(BlackoutFlicker{blackout.step});
}

void run_calendar(Sim& sim, TickContext& tick) {
    turn_layers(sim, tick);
    darken_rooms(sim);
    report_phase_change(sim);
    announce(sim);
}

void refresh_forecast(Sim& sim) {
    const auto& calendar = *sim.calendar;
    const auto& plan = sim.mode->plan;
    const bool sudden_death_comes = plan.darkness && sim.tick < plan.sudden_at;
    const Twist* twist =
        calendar.twists.empty() || calendar.twists.front().announce > sim.tick ? nullptr : &calendar.twists.front();
    const auto blackout =
        std::ranges::find_if(calendar.blackouts, [&](const Blackout& entry) { return entry.at > sim.tick; });

    Forecast forecast;
    if (blackout != calendar.blackouts.end()) {
        forecast.due = std::ranges::min(calendar.blackouts, {}, &Blackout::at).at;
        if (twist && twist->commit <= blackout->at)
            forecast.next = *twist;
        else
            forecast.next = *blackout;
    } else if (twist) {
        forecast.next = *twist;
    } else if (sudden_death_comes) {
        forecast.next = SuddenDeathAt{plan.sudden_at};
    }
    if (sudden_death_comes) forecast.due = std::min(forecast.due, plan.sudden_at);
    mode::show_forecast(sim, forecast.next);
    sim.calendar->forecast = forecast;
}

}  // namespace qv_sim::game
