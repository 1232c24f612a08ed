#include "qv_sim/state/own_fighter.hpp"

#include <algorithm>
#include <variant>

#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/state/fits.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_sim::state {
namespace {

constexpr std::array timed_effects = {EffectKind::rooted,    EffectKind::charging, EffectKind::no_jump,
                                      EffectKind::no_attack, EffectKind::on_knees, EffectKind::revealed,
                                      EffectKind::unhealable};
// These last until a rule removes them.
constexpr std::array lasting_effects = {EffectKind::reflects, EffectKind::unseen, EffectKind::harm};
constexpr std::size_t flagged = 5;  // how many of the timed ones have a flag; those of the lasting ones follow

EffectEnds effect_ends(const Sim& sim, FighterId fighter) {
    EffectEnds found;
    for (const auto& effect : sim.laid->effects) {
        if (effect.fighter != fighter) continue;
        const auto timed = std::ranges::find(timed_effects, effect.kind) - timed_effects.begin();
        const auto lasting = std::ranges::find(lasting_effects, effect.kind) - lasting_effects.begin();
        if (timed < std::ssize(timed_effects)) {
            auto& end = found.ends[static_cast<std::size_t>(timed)];
            end = std::max(end, effect.end);
            if (timed < std::ssize(timed_effects) - 2) found.present |= static_cast<std::uint8_t>(1 << timed);
        } else if (lasting < std::ssize(lasting_effects)) {
            found.present |= static_cast<std::uint8_t>(1 << (flagged + static_cast<std::size_t>(lasting)));
        } else if (effect.kind == EffectKind::speed) {
            found.speed_end = found.speed == 1 ? effect.end : std::min(found.speed_end, effect.end);
            found.speed *= effect.value;
        }
    }
    return found;
}

void set_effects(Sim& sim, FighterId fighter, const EffectEnds& given) {
    std::erase_if(sim.laid->effects, [=](const Effect& effect) {
        return effect.fighter == fighter && effect.kind != EffectKind::shot_power;
    });
    const auto put = [&](EffectKind kind, Tick end, float value) {
        if (end <= sim.tick) return;
        sim.laid->effects.push_back({end, value, fighter, fighter, kind});
        sim.laid->earliest_end = std::min(sim.laid->earliest_end, end);
    };
    for (std::size_t i = 0; i < timed_effects.size(); ++i)
        if (i >= flagged || given.present >> i & 1) put(timed_effects[i], given.ends[i], 0);
    for (std::size_t i = 0; i < lasting_effects.size(); ++i)
        if (given.present >> (flagged + i) & 1) put(lasting_effects[i], qv_base::never, 0);
    if (given.speed != 1) put(EffectKind::speed, given.speed_end, given.speed);
    game::refresh_factors(*sim.laid, fighter);
}

FighterSet marked_for(const Sim& sim, FighterId seer, MarkKind kind) {
    FighterSet seen;
    for (const auto& mark : sim.laid->marks)
        if (mark.kind == kind && mark.end > sim.tick && mark.seers.has(seer)) seen |= mark.seen;
    return seen;
}

FighterSet sensed_by(const Sim& sim, FighterId fighter) {
    FighterSet found;
    for (const auto& sense : sim.biomes->sensed)
        if (sense.by == fighter) found.add(sense.fighter);
    return found;
}

void lay_out_fall(Wire& wire, Fall& fall) {
    constexpr std::size_t cause_size = 4;
    wire.fixed(fall.fell_at);
    wire.fixed(fall.term_end);
    wire.padded(cause_size, [&](Wire& inner) { inner.cause(fall.blow.cause); });
    wire.flag(fall.blow.head);
    wire.optional_fighter(fall.raiser);
    wire.fixed(fall.raised_for);
}

void lay_out_effects(Wire& wire, EffectEnds& effects) {
    wire.fixed(effects.present);
    for (auto& end : effects.ends) wire.fixed(end);
    wire.number(effects.speed);
    if (wire.reads()) wire.require(effects.speed >= 0);
    wire.fixed(effects.speed_end);
}

void lay_out_body(Wire& wire, Fighter& it) {
    auto& motion = it.motion;
    for (Vec3* vector : {&motion.position, &motion.velocity, &motion.up, &motion.facing}) wire.vector(*vector);
    wire.bits({&motion.grounded, &motion.grounded_before, &it.in_play, &it.crouched, &it.winded, &it.concealed,
               &it.exposed, &it.forging});
    std::optional<std::monostate> hot;
    if (it.hand.hot) hot.emplace();
    wire.presence(it.died_at, it.hurt_at, it.hot_until, it.hand.blast_at, hot, it.fall);
    it.hand.hot = hot.has_value();
    wire.fixed(it.health);
    wire.optional(it.died_at);
}

void lay_out_weapons(Wire& wire, Fighter& it) {
    wire.kind(it.in_hand);
    auto& [pistol, auto_rifle, shotgun, rifle, railgun] = it.guns;
    wire.presence(pistol, auto_rifle, shotgun, rifle, railgun);
    for (auto& gun : it.guns) wire.optional(gun);
    for (Tick* left : {&it.cooling[static_cast<std::size_t>(it.in_hand)], &it.switch_left, &it.reload_left, &it.bloom})
        wire.fixed(*left);
    for (std::uint8_t* count : {&it.grenades, &it.throw_pause, &it.strike_left}) wire.fixed(*count);
}

void lay_out_stats(Wire& wire, Fighter& it) {
    wire.fixed(it.kills);
    wire.fixed(it.damage_dealt);
    wire.optional(it.hurt_at);
    wire.fixed(it.stamina);
}

void lay_out_ground(Wire& wire, Fighter& it) {
    wire.kind_and_flags(it.zone, 0);
    for (Tick* at : {&it.cover_spent, &it.daze.until, &it.skin_ready_at}) wire.fixed(*at);
    wire.optional(it.hot_until);
    for (Tick* at : {&it.forge_ticks, &it.phase_ready_at, &it.daze.began}) wire.fixed(*at);
    wire.room(it.daze.room);
    wire.number(it.daze.turn);
    wire.number(it.daze.reach);
}

void lay_out_hand(Wire& wire, GrenadeHand& hand) {
    constexpr unsigned state_bits = 7;
    auto byte = static_cast<std::uint8_t>(static_cast<unsigned>(hand.state) | hand.trigger_up << 3 | hand.let_go << 4);
    wire.fixed(byte);
    if (wire.reads()) {
        wire.require((byte & state_bits) <= static_cast<unsigned>(HandState::swinging) && byte >> 5 == 0);
        hand.state = static_cast<HandState>(byte & state_bits);
        hand.trigger_up = byte >> 3 & 1;
        hand.let_go = byte >> 4 & 1;
    }
    wire.fixed(hand.swing);
    wire.optional(hand.blast_at);
    wire.fixed(hand.lowered);
}

void lay_out_ability(Wire& wire, Fighter& it) {
    constexpr std::uint8_t on = 0x80;
    it.held.on = wire.kind_and_flags(it.ability, on, it.held.on ? on : 0) == on;
    if (wire.reads()) wire.require(it.ability || !it.held.on);
    wire.fixed(it.wave_left);
    wire.fixed(it.twist_ready_at);
    wire.fighters(it.held.found);
    wire.fixed(it.held.end);
    if (!wire.reads()) return;
    wire.require(it.held.end != 0 || it.held.found.empty());
    it.held.ready = std::max(it.held.ready, it.held.end);
}

void lay_out_own(Wire& wire, OwnFighter& own) {
    auto& it = own.fighter;
    lay_out_body(wire, it);
    lay_out_weapons(wire, it);
    lay_out_stats(wire, it);
    lay_out_ground(wire, it);
    wire.shield(it.shield);
    lay_out_hand(wire, it.hand);
    lay_out_ability(wire, it);
    wire.fighters(own.sensed);
    wire.fixed(it.ultimate.charge);
    wire.fixed(it.ultimate.until);
    lay_out_effects(wire, own.effects);
    for (auto& marked : own.marked) wire.fighters(marked);
    if (it.fall) lay_out_fall(wire, *it.fall);
}

void set_marks(Sim& sim, const OwnFighter& own) {
    const FighterId seer = own.fighter.number;
    std::erase_if(sim.laid->marks, [=](const Mark& mark) { return mark.fighter == seer || mark.seers.has(seer); });
    for (const auto kind : {MarkKind::through_walls, MarkKind::health})
        if (const auto& seen = own.marked[static_cast<std::size_t>(kind)]; !seen.empty())
            sim.laid->marks.push_back({seen, {seer}, qv_base::never, seer, kind});
}

Vec3 heading_of(const Sim& sim, FighterId fighter) {
    const auto charge = std::ranges::find(sim.laid->charges, fighter, &Charge::owner);
    return charge == sim.laid->charges.end() ? Vec3{} : charge->heading;
}

void set_charge(Sim& sim, const OwnFighter& own) {
    const auto& fighter = own.fighter;
    std::erase_if(sim.laid->charges, [&](const Charge& charge) { return charge.owner == fighter.number; });
    if (!game::has_effect(sim, fighter.number, EffectKind::charging)) return;
    sim.laid->charges.push_back({fighter.number, own.heading == Vec3{} ? fighter.motion.facing : own.heading});
}

void lay_out_partner(Wire& wire, Partner& partner) {
    std::uint8_t present = partner.fall.has_value();
    wire.fixed(present);
    if (wire.reads()) {
        wire.require(present <= 1);
        partner.fall.reset();
        if (present) partner.fall.emplace();
    }
    wire.fixed(partner.health);
    if (partner.fall) lay_out_fall(wire, *partner.fall);
}

}  // namespace

OwnFighter own_fighter(const Sim& sim, FighterId fighter) {
    return {sim.fighters[fighter],
            sensed_by(sim, fighter),
            effect_ends(sim, fighter),
            {marked_for(sim, fighter, MarkKind::through_walls), marked_for(sim, fighter, MarkKind::health)},
            heading_of(sim, fighter)};
}

std::vector<std::uint8_t> write_own(const OwnFighter& own) { return write_record(own, lay_out_own); }

std::optional<OwnFighter> read_own(const Sim& sim, FighterId fighter, std::span<const std::uint8_t> record) {
    auto own =
        read_record(record, limits_of(sim),
                    OwnFighter{.fighter = sim.fighters[fighter], .heading = heading_of(sim, fighter)}, lay_out_own);
    if (own && !is_valid_fighter(own->fighter)) own.reset();
    return own;
}

void put_own(Sim& sim, const OwnFighter& own) {
    auto& fighter = sim.fighters[own.fighter.number];
    const bool lives_on = fighter.in_play == own.fighter.in_play;
    fighter = own.fighter;
    game::update_ground(sim, fighter);
    set_effects(sim, fighter.number, own.effects);
    set_marks(sim, own);
    set_charge(sim, own);
    std::erase_if(sim.biomes->sensed, [&](const Sensed& sensed) { return sensed.by == fighter.number; });
    for (const auto other : own.sensed) sim.biomes->sensed.push_back({fighter.number, other});
    sim.grenades_due = game::next_blast(sim);
    if (!lives_on) mode::rules_of(sim).tally(sim);
}

std::vector<std::uint8_t> write_partner(const Partner& partner) { return write_record(partner, lay_out_partner); }

std::optional<Partner> read_partner(const Sim& sim, std::span<const std::uint8_t> record) {
    return read_record(record, limits_of(sim), Partner{}, lay_out_partner);
}

void put_partner(Sim& sim, FighterId number, const Partner& partner) {
    auto& fighter = sim.fighters[number];
    if (!fighter.in_play) return;
    fighter.fall = partner.fall;
    fighter.health = std::max(fighter.fall ? partner.health : std::min(partner.health, fighter.full_health), 1);
}

}  // namespace qv_sim::state
