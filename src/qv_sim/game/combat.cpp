#include "qv_sim/game/combat.hpp"

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/beams.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/melee.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/rewind.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

// Lag compensation: acts on the others where this fighter's player saw them.
template <class Act>
void with_lag_compensation(Sim& sim, const Fighter& fighter, const Act& act) {
    if (fighter.lag > 0) rewind_to(sim, fighter.number, fighter.lag);
    act();
    if (fighter.lag > 0) end_rewind(sim);
}

// The directions of the pellets of one shot, spread evenly over the disc of its cone.
struct Spread {
    Vec3 aim, up, side;
    float radius = 0;  // of the disc, a metre away
    rng::Stream stream;

    Vec3 next() {
        if (!(radius > 0)) return aim;
        float a, b;
        do {
            a = stream.unit() * 2 - 1;
            b = stream.unit() * 2 - 1;
        } while (a * a + b * b > 1);
        return geom::normalised(aim + (up * a + side * b) * radius).value_or(aim);
    }
};
Spread spread(const Sim& sim, const Fighter& fighter) {
    const Vec3 aim = fighter.motion.facing;
    const auto [up, side] = geom::frame_basis(aim, fighter.motion.up);
    const auto half = geom::sin_cos_deg(shot_cone(sim, fighter, fighter.in_hand) / 2);
    return {aim, up, side, half.sin / half.cos, rng::Stream::seeded(sim.seed, sim.tick, fighter.number.value)};
}

void launch(Sim& sim, const TickContext& tick, const Fighter& fighter, std::uint32_t shot, Vec3 eye) {
    const auto& gun = firearm(sim, fighter.in_hand);
    if (gun.beam_range && tick.is_replica()) return;
    auto cone = spread(sim, fighter);
    for (std::uint32_t pellet = 0; pellet < gun.pellets; ++pellet) {
        const Vec3 direction = cone.next();
        if (gun.beam_range)
            with_lag_compensation(sim, fighter, [&] { fire_beam(sim, fighter, shot, eye, direction); });
        else
            sim.bullets.push_back({.shot = shot,
                                   .shooter = fighter.number,
                                   .weapon = fighter.in_hand,
                                   .position = eye,
                                   .direction = direction,
                                   .speed = gun.bullet_speed,
                                   .leg_from = eye,
                                   .hot = is_hot(sim, fighter),
                                   .power = factors_of(sim, fighter.number).shot_power});
    }
}

void fire(Sim& sim, const TickContext& tick, Fighter& fighter) {
    const auto weapon = fighter.in_hand;
    const Vec3 eye = eyes(sim, fighter);
    const std::uint32_t shot = tick.is_replica() ? sim.tick | predicted : sim.next_shot++;
    --(*fighter.gun(weapon))->loaded;
    fighter.cooling[static_cast<std::size_t>(weapon)] = firearm(sim, weapon).shot_interval;
    ++fighter.shots;
    sim.events.push_back(Shot{fighter.number, weapon, eye});
    sim.heard.push_back({eye, fighter.number, weapon});
    if (!tick.is_replica()) move_charge_to_shot(sim, fighter.number, shot);
    launch(sim, tick, fighter, shot, eye);
    widen_cone(sim, fighter);
    note_attack(sim, fighter);
}

void swing(Sim& sim, const TickContext& tick, Fighter& fighter) {
    fighter.cooling[static_cast<std::size_t>(config::Weapon::Sword)] = sim.config->weapons.sword.swing_interval;
    sim.events.push_back(Swing{fighter.number});
    if (!tick.is_replica()) with_lag_compensation(sim, fighter, [&] { swing_sword(sim, fighter); });
    note_attack(sim, fighter);
}

// Behind a photon shield only one hand is free.
bool hands_free(const Fighter& fighter) {
    return fighter.shield.phase == ShieldPhase::closed || !is_two_handed(fighter.in_hand);
}

bool can_strike(const Fighter& fighter) {
    return fighter.gun(fighter.in_hand) && fighter.switch_left == 0 && fighter.reload_left == 0 &&
           fighter.strike_left == 0 && hands_free(fighter);
}

void start_strike(Sim& sim, Fighter& fighter) {
    fighter.strike_left = qv_base::saturate<std::uint8_t>(strike_config(sim, fighter.in_hand).interval.count);
    sim.events.push_back(StrikeStarted{fighter.number, fighter.in_hand});
}

void land_strike(Sim& sim, const TickContext& tick, Fighter& fighter) {
    const auto& strike = strike_config(sim, fighter.in_hand);
    if (fighter.strike_left == 0 || fighter.strike_left != strike.interval - strike.windup) return;
    if (!hands_free(fighter)) return;
    sim.events.push_back(StrikeLanded{fighter.number, fighter.in_hand});
    if (!tick.is_replica()) with_lag_compensation(sim, fighter, [&] { strike_with_firearm(sim, fighter); });
    note_attack(sim, fighter);
}

void attack(Sim& sim, const TickContext& tick, Fighter& fighter, const Command& command) {
    if (fighter.hand.state != HandState::weapon_up) {
        if (fighter.hand.state == HandState::held && fighter.hand.let_go && !is_diving(fighter))
            throw_from_hand(sim, tick, fighter);
        return;
    }
    if (!may_attack(sim, fighter)) return;
    land_strike(sim, tick, fighter);
    if (command.strike && can_strike(fighter)) return start_strike(sim, fighter);
    if (!command.fire || !weapon_ready(fighter)) return;
    const auto* gun = fighter.gun(fighter.in_hand);
    if (!gun) return swing(sim, tick, fighter);
    if (*gun && (*gun)->loaded > 0) fire(sim, tick, fighter);
}

}  // namespace

void run_attacks(Sim& sim, TickContext& tick) {
    const std::size_t count = sim.fighters.size();
    for (std::size_t i = 0; i < count; ++i) {
        auto& fighter = sim.fighters[(sim.tick % count + i) % count];
        if (tick.acts(fighter.number) && fighter.is_standing())
            attack(sim, tick, fighter, sim.commands[fighter.number]);
    }
}

}  // namespace qv_sim::game
