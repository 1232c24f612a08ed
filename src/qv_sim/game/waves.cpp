#include "qv_sim/game/waves.hpp"

#include <algorithm>
#include <span>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

template <class... Kinds>
bool is_one_of(const Event& event, FighterId fighter) {
    return ((std::holds_alternative<Kinds>(event) && std::get<Kinds>(event).fighter == fighter) || ...);
}

// Being hurt or using the hands ends a wave.
bool stops_wave(const Event& event, FighterId fighter) {
    return is_one_of<Damaged, WeaponTaken, ReloadStarted, Shot, Swing, StrikeStarted, StrikeLanded, PinPulled>(event,
                                                                                                               fighter);
}

bool has_free_hands(const Sim& sim, const Fighter& fighter) {
    const auto hand = fighter.hand.state;
    return fighter.is_standing() && !(sim.calendar->turn && sim.calendar->turn->fighter == fighter.number) &&
           (hand == HandState::weapon_up || hand == HandState::raising) &&
           fighter.shield.phase == ShieldPhase::closed && !fighter.held.on && fighter.reload_left == 0 &&
           fighter.switch_left == 0 && fighter.strike_left == 0;
}

bool is_disturbed(const Sim& sim, const TickContext& tick, FighterId fighter) {
    const auto events = std::span(sim.events).subspan(std::min(tick.first_event, sim.events.size()));
    return std::ranges::any_of(events, [&](const Event& event) { return stops_wave(event, fighter); });
}

void wave(Sim& sim, Fighter& fighter) {
    if (fighter.wave_left > 0) {
        --fighter.wave_left;
        return;
    }
    fighter.wave_left = static_cast<std::uint8_t>(std::clamp<Tick>(sim.config->fighter.wave_time, 1, 255));
    sim.events.push_back(Waved{fighter.number});
}

}  // namespace

void wave_hands(Sim& sim, TickContext& tick) {
    for (auto& fighter : sim.fighters) {
        const bool asked = sim.commands[fighter.number].wave;
        if ((fighter.wave_left == 0 && !asked) || !tick.acts(fighter.number)) continue;
        if (has_free_hands(sim, fighter) && !is_disturbed(sim, tick, fighter.number))
            wave(sim, fighter);
        else
            fighter.wave_left = 0;
    }
}

}  // namespace qv_sim::game
