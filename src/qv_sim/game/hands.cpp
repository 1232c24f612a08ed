#include "qv_sim/game/hands.hpp"

#include <algorithm>
#include <utility>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

using enum HandState;

template <class Count>
void decrease(Count& left, std::uint32_t amount = 1) {
    left = left > amount ? static_cast<Count>(left - amount) : Count{0};
}

bool is_shielded(const Fighter& fighter) { return fighter.shield.phase != ShieldPhase::closed; }

// Cancels a blow that has not landed. The rest of its interval delays whatever the hands take next.
void end_strike(Fighter& fighter) {
    fighter.switch_left = std::max<Tick>(fighter.switch_left, std::exchange(fighter.strike_left, std::uint8_t{0}));
}

void lower_weapon(Fighter& fighter) {
    fighter.hand.state = lowering;
    fighter.hand.trigger_up = false;
    fighter.reload_left = 0;
    end_strike(fighter);
}

void pull_pin(Sim& sim, Fighter& fighter) {
    auto& hand = fighter.hand;
    hand.state = swinging;
    hand.swing = 0;
    hand.let_go = false;
    hand.hot = is_hot(sim, fighter);
    hand.blast_at = qv_base::add_ticks(sim.tick, sim.config->weapons.grenade.fuse);
    sim.grenades_due = std::min(sim.grenades_due, *hand.blast_at);
    sim.events.push_back(PinPulled{fighter.number});
}

bool may_draw(const Sim& sim, const Fighter& fighter, Weapon weapon) {
    const auto* gun = fighter.gun(weapon);
    if (gun && !*gun) return false;
    return !is_two_handed(weapon) || !has_effect(sim, fighter.number, EffectKind::charging);
}

// Whether the firearm in hand isn't full and there are rounds in reserve.
bool can_reload(const Sim& sim, const Fighter& fighter) {
    const auto* gun = fighter.gun(fighter.in_hand);
    return gun && *gun && (*gun)->loaded < firearm(sim, fighter.in_hand).magazine && (*gun)->reserve > 0;
}

// The hands are free to reload only after the blow has landed.
bool is_striking(const Sim& sim, const Fighter& fighter) {
    const auto& strike = strike_config(sim, fighter.in_hand);
    return fighter.strike_left > qv_base::ticks_between(strike.windup, strike.interval);
}

}  // namespace

void count_down(Fighter& fighter) {
    if (fighter.cooling[static_cast<std::size_t>(fighter.in_hand)] == 0) decrease(fighter.bloom, bloom_decay_per_tick);
    for (auto& left : fighter.cooling) decrease(left);
    decrease(fighter.switch_left);
    decrease(fighter.throw_pause);
    decrease(fighter.strike_left);
}

void finish_reload(Sim& sim, Fighter& fighter) {
    if (fighter.reload_left == 0 || --fighter.reload_left > 0) return;
    auto* gun = fighter.gun(fighter.in_hand);
    if (!gun || !*gun) return;
    auto& rounds = **gun;
    const auto magazine = firearm(sim, fighter.in_hand).magazine;
    const auto gain = std::min(rounds.reserve, magazine - std::min(magazine, rounds.loaded));
    rounds.loaded += gain;
    rounds.reserve -= gain;
    sim.events.push_back(Reloaded{fighter.number, fighter.in_hand});
}

void advance_grenade_hand(const Sim& sim, Fighter& fighter) {
    const auto& config = sim.config->weapons.grenade;
    auto& hand = fighter.hand;
    if (hand.state == lowering && ++hand.lowered >= config.lower_time) hand.state = ready;
    if (hand.state == raising) {
        decrease(hand.lowered);
        if (hand.lowered == 0) hand.state = weapon_up;
    }
    if (hand.state == swinging && ++hand.swing >= config.swing_time) hand.state = held;
}

void draw_weapon(Sim& sim, Fighter& fighter, std::uint8_t choice) {
    if (choice == 0 || choice > config::weapon_count || fighter.hand.is_live()) return;
    const auto weapon = static_cast<Weapon>(choice - 1);
    const bool grenade_out = fighter.hand.state == lowering || fighter.hand.state == ready;
    if (!may_draw(sim, fighter, weapon) || (weapon == fighter.in_hand && !grenade_out)) return;
    if (grenade_out) fighter.hand.state = raising;
    if (weapon == fighter.in_hand) return;

    fighter.in_hand = weapon;
    fighter.reload_left = fighter.bloom = 0;
    end_strike(fighter);
    fighter.switch_left = std::max<Tick>(fighter.switch_left, sim.config->weapons.switch_time);
    sim.events.push_back(WeaponTaken{fighter.number, weapon});
}

void use_grenade_hand(Sim& sim, Fighter& fighter, const Command& command) {
    auto& hand = fighter.hand;
    if (!command.fire && (hand.state == lowering || hand.state == ready)) hand.trigger_up = true;
    if (!command.fire && hand.is_live()) hand.let_go = true;

    const bool weapon_out = hand.state == weapon_up || hand.state == raising;
    if (command.grenade && weapon_out && fighter.grenades > 0) lower_weapon(fighter);
    if (command.fire && hand.state == ready && hand.trigger_up && fighter.throw_pause == 0 && may_attack(sim, fighter))
        pull_pin(sim, fighter);
}

void start_reload(Sim& sim, Fighter& fighter, bool asked) {
    if (fighter.hand.state != weapon_up) return;
    if (is_shielded(fighter) && is_two_handed(fighter.in_hand)) {
        fighter.reload_left = 0;
        return;
    }
    const auto cooling = fighter.cooling[static_cast<std::size_t>(fighter.in_hand)];
    if (fighter.switch_left > 0 || cooling > 0 || is_striking(sim, fighter)) return;
    if (fighter.reload_left > 0 || !can_reload(sim, fighter)) return;
    if (!asked && (*fighter.gun(fighter.in_hand))->loaded > 0) return;
    fighter.reload_left = firearm(sim, fighter.in_hand).reload_time;
    sim.events.push_back(ReloadStarted{fighter.number, fighter.in_hand});
}

bool is_diving(const Fighter& fighter) { return fighter.concealed && fighter.zone == config::ZoneKind::Water; }

bool may_attack(const Sim& sim, const Fighter& fighter) {
    return !is_diving(fighter) && !has_effect(sim, fighter.number, EffectKind::no_attack);
}

bool weapon_ready(const Fighter& fighter) {
    return fighter.hand.state == weapon_up && fighter.switch_left == 0 && fighter.reload_left == 0 &&
           fighter.strike_left == 0 && fighter.cooling[static_cast<std::size_t>(fighter.in_hand)] == 0 &&
           !(is_shielded(fighter) && is_two_handed(fighter.in_hand));
}

void note_attack(Sim& sim, Fighter& fighter) {
    sim.laid->attacked.add(fighter.number);
    fighter.exposed = true;
}

void use_up_grenade(Sim& sim, Fighter& fighter) {
    note_attack(sim, fighter);
    if (fighter.grenades > 0) --fighter.grenades;
    fighter.throw_pause = qv_base::saturate<std::uint8_t>(sim.config->weapons.grenade.throw_interval.count);
    fighter.hand = {.state = fighter.grenades > 0 ? ready : raising, .lowered = fighter.hand.lowered};
}

}  // namespace qv_sim::game
