#include "qv_sim/state/records.hpp"

#include <algorithm>
#include <variant>

#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/fits.hpp"
#include "qv_sim/state/replica.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_sim::state {
namespace {

using config::Ability;

constexpr float full_share = 255;

template <std::size_t size, class Record, class Layout>
std::array<std::uint8_t, size> write_fixed(Record record, const Layout& lay_out) {
    qv_base::Bytes bytes;
    bytes.reserve(size);
    auto wire = Wire::writing(bytes);
    lay_out(wire, record);
    std::array<std::uint8_t, size> fixed;
    std::ranges::copy(bytes, fixed.begin());
    return fixed;
}

template <class Record, class Layout>
std::vector<std::uint8_t> write(Record record, const Layout& lay_out) {
    qv_base::Bytes bytes;
    auto wire = Wire::writing(bytes);
    lay_out(wire, record);
    return bytes;
}

template <class Record, class Layout>
std::optional<Record> read(Bytes bytes, const Limits& limits, Record record, const Layout& lay_out) {
    auto wire = Wire::reading(bytes, limits);
    lay_out(wire, record);
    if (!wire.done()) return std::nullopt;
    return record;
}

// Number + 1, and 0 for none, in the low bits of a byte; flags above.
template <class E>
void option_with_flags(Wire& wire, std::optional<E>& option, std::uint8_t& flags) {
    constexpr std::uint8_t number_bits = 0x1F;
    auto byte = static_cast<std::uint8_t>((option ? static_cast<std::uint8_t>(*option) + 1 : 0) | flags);
    wire.fixed(byte);
    if (!wire.reads()) return;
    const std::uint8_t number = byte & number_bits;
    flags = byte & static_cast<std::uint8_t>(~number_bits);
    wire.require(number == 0 || !qv_base::type_of<E>.enumeration->name_of(number - 1u).empty());
    option.reset();
    if (number > 0) option = static_cast<E>(number - 1);
}

// --- What everybody sees of a fighter ---

void lay_out_seen(Wire& wire, SeenFighter& seen) {
    wire.hundredths(seen.motion.position);
    wire.hundredths(seen.motion.velocity);
    wire.direction(seen.motion.up);
    wire.direction(seen.motion.facing);

    bool full_health = !seen.health_share;
    wire.bits({&seen.motion.grounded, &seen.motion.grounded_before, &seen.in_play, &seen.crouched, &seen.concealed,
               &seen.hot, &seen.fallen, &full_health});
    wire.kind(seen.in_hand);
    std::uint8_t share = seen.health_share.value_or(0);
    wire.fixed(share);
    if (wire.reads()) {
        wire.require(!full_health || (seen.in_play && share == 0));
        seen.health_share.reset();
        if (!full_health) seen.health_share = share;
    }

    wire.kind(seen.shield.phase);
    wire.fixed(seen.shield.left);
    wire.kind(seen.hand);
    std::uint8_t swing = seen.hand == HandState::lowering ? 0 : seen.swing;
    wire.fixed(swing);
    if (wire.reads()) wire.require(seen.hand != HandState::lowering || swing == 0);
    seen.swing = swing;

    auto flags = static_cast<std::uint8_t>(seen.ultimate << 5 | seen.rooted << 6 | seen.ability_on << 7);
    option_with_flags(wire, seen.ability, flags);
    seen.ultimate = flags >> 5 & 1;
    seen.rooted = flags >> 6 & 1;
    seen.ability_on = flags >> 7 & 1;
    if (wire.reads()) wire.require(seen.ability || !seen.ability_on);
    wire.fixed(seen.wave_left);
}

std::optional<std::uint8_t> health_share(const Fighter& fighter) {
    if (!fighter.in_play) return 0;
    if (fighter.health >= fighter.full_health) return std::nullopt;
    const float share = static_cast<float>(fighter.health) / static_cast<float>(fighter.full_health) * full_share;
    return std::max<std::uint8_t>(qv_base::saturate<std::uint8_t>(qv_base::round_half_away(share)), 1);
}

std::int32_t health_of(std::optional<std::uint8_t> share, std::int32_t full) {
    if (!share) return full;
    const float health = static_cast<float>(full) * static_cast<float>(*share) / full_share;
    return std::max(qv_base::saturate<std::int32_t>(qv_base::round_half_away(health)), 1);
}

// One flag tells whether the ability of a fighter is at work, whichever it is.
bool is_ability_on(const Sim& sim, const Fighter& fighter) {
    return fighter.ability && (fighter.held.on || fighter.held.end > sim.tick);
}
void set_ability_on(Fighter& fighter, bool on) {
    fighter.held.on = on && fighter.ability == Ability::Heal;
    fighter.held.end = on && !fighter.held.on ? qv_base::never : 0;
}

void set_rooted(Sim& sim, FighterId fighter, bool rooted) {
    if (rooted == game::has_effect(sim, fighter, EffectKind::rooted)) return;
    game::remove_effects(sim, fighter, fighter, EffectKind::rooted);
    if (rooted) game::put_effect(sim, fighter, fighter, EffectKind::rooted, 0, qv_base::never);
}

// --- What a player knows of its own fighter ---

constexpr std::array timed_effects = {EffectKind::rooted,    EffectKind::charging, EffectKind::no_jump,
                                      EffectKind::no_attack, EffectKind::on_knees, EffectKind::revealed,
                                      EffectKind::unhealable};
// These last until a rule takes them away.
constexpr std::array lasting_effects = {EffectKind::reflects, EffectKind::unseen, EffectKind::harm};
constexpr std::size_t flagged = 5;  // so many of the timed ones have a flag; the lasting ones follow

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
    wire.nobody_or(fall.raiser);
    wire.fixed(fall.raised_for);
}

void lay_out_effects(Wire& wire, EffectEnds& effects) {
    wire.fixed(effects.present);
    for (auto& end : effects.ends) wire.fixed(end);
    wire.number(effects.speed);
    if (wire.reads()) wire.require(effects.speed >= 0);
    wire.fixed(effects.speed_end);
}

void lay_out_held(Wire& wire, Held& held) {
    wire.fighters(held.found);
    wire.fixed(held.end);
    if (!wire.reads()) return;
    wire.require(held.end != 0 || held.found.empty());
    held.ready = std::max(held.ready, held.end);
}

void lay_out_own(Wire& wire, OwnFighter& own) {
    auto& it = own.fighter;
    const auto tick = [&](Tick& value) { wire.fixed(value); };

    wire.vector(it.motion.position);
    wire.vector(it.motion.velocity);
    wire.vector(it.motion.up);
    wire.vector(it.motion.facing);
    wire.bits({&it.motion.grounded, &it.motion.grounded_before, &it.in_play, &it.crouched, &it.winded, &it.concealed,
               &it.exposed, &it.forging});
    std::optional<std::monostate> hot;
    if (it.hand.hot) hot.emplace();
    wire.presence(it.died_at, it.hurt_at, it.hot_until, it.hand.blast_at, hot, it.fall);
    it.hand.hot = hot.has_value();
    wire.fixed(it.health);
    wire.optional(it.died_at, tick);
    wire.kind(it.in_hand);

    auto& [pistol, auto_rifle, shotgun, rifle, railgun] = it.guns;
    wire.presence(pistol, auto_rifle, shotgun, rifle, railgun);
    for (auto& gun : it.guns)
        wire.optional(gun, [&](Rounds& rounds) {
            wire.fixed(rounds.loaded);
            wire.fixed(rounds.reserve);
        });
    for (Tick* left : {&it.cooling[static_cast<std::size_t>(it.in_hand)], &it.switch_left, &it.reload_left, &it.bloom})
        wire.fixed(*left);
    for (std::uint8_t* count : {&it.grenades, &it.throw_pause, &it.strike_left}) wire.fixed(*count);
    wire.fixed(it.kills);
    wire.fixed(it.damage_dealt);
    wire.optional(it.hurt_at, tick);
    wire.fixed(it.stamina);
    std::uint8_t no_flags = 0;
    option_with_flags(wire, it.zone, no_flags);
    if (wire.reads()) wire.require(no_flags == 0);

    for (Tick* at : {&it.cover_spent, &it.daze.until, &it.skin_ready_at}) wire.fixed(*at);
    wire.optional(it.hot_until, tick);
    for (Tick* at : {&it.forge_ticks, &it.phase_ready_at, &it.daze.began}) wire.fixed(*at);
    wire.room(it.daze.room);
    wire.number(it.daze.turn);
    wire.number(it.daze.reach);

    wire.kind(it.shield.phase);
    wire.fixed(it.shield.left);
    auto hand =
        static_cast<std::uint8_t>(static_cast<unsigned>(it.hand.state) | it.hand.trigger_up << 3 | it.hand.let_go << 4);
    wire.fixed(hand);
    if (wire.reads()) {
        wire.require((hand & 7) <= static_cast<unsigned>(HandState::swinging) && hand < 32);
        it.hand.state = static_cast<HandState>(hand & 7);
        it.hand.trigger_up = hand >> 3 & 1;
        it.hand.let_go = hand >> 4 & 1;
    }
    wire.fixed(it.hand.swing);
    wire.optional(it.hand.blast_at, tick);
    wire.fixed(it.hand.lowered);
    constexpr std::uint8_t on = 0x80;
    std::uint8_t flags = it.held.on ? on : 0;
    option_with_flags(wire, it.ability, flags);
    if (wire.reads()) wire.require((flags & ~on) == 0 && (it.ability || flags == 0));
    it.held.on = flags == on;
    wire.fixed(it.wave_left);
    wire.fixed(it.twist_ready_at);
    lay_out_held(wire, it.held);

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

// --- Guardians ---

void lay_out_guardian(Wire& wire, Guardian& it) {
    wire.fixed(it.number);
    wire.vector(it.motion.position);
    wire.hundredths(it.motion.velocity);
    wire.direction(it.motion.facing);
    wire.fixed(it.health);
    wire.fixed(it.stamina);
    wire.kind(it.shield.phase);
    wire.fixed(it.shield.left);
    wire.fixed(it.swing_left);
    wire.fixed(it.swing_rest);
    wire.fixed(it.beam_charge);
    wire.direction(it.aim);
    wire.fixed(it.beam_rest);
    if (!wire.reads()) return;
    wire.require(it.health >= 0);
    if (it.beam_charge == 0) it.aim = {};
}

}  // namespace

SeenFighter seen_fighter(const Sim& sim, FighterId number) {
    const auto& fighter = sim.fighters[number];
    return {
        .motion = fighter.motion,
        .in_play = fighter.in_play,
        .crouched = fighter.crouched,
        .concealed = fighter.concealed,
        .hot = game::is_hot(sim, fighter),
        .fallen = fighter.fall.has_value(),
        .health_share = health_share(fighter),
        .in_hand = fighter.in_hand,
        .shield = fighter.shield,
        .hand = fighter.hand.state,
        .swing = fighter.hand.swing,
        .ability = fighter.ability,
        .ultimate = fighter.ultimate.until > sim.tick,
        .rooted = game::has_effect(sim, number, EffectKind::rooted),
        .ability_on = is_ability_on(sim, fighter),
        .wave_left = fighter.wave_left,
    };
}

SeenRecord write_seen(const SeenFighter& seen) { return write_fixed<29>(seen, lay_out_seen); }

std::optional<SeenFighter> read_seen(const Sim& sim, Bytes record) {
    return read(record, limits_of(sim), SeenFighter{}, lay_out_seen);
}

void place_fighter(Sim& sim, FighterId number, const SeenFighter& seen) {
    auto& fighter = sim.fighters[number];
    if (!seen.in_play) take_out(sim, number, sim.tick);
    fighter.motion = seen.motion;
    fighter.crouched = seen.crouched;
    fighter.concealed = seen.concealed;
    fighter.hot_until.reset();
    if (seen.hot) fighter.hot_until = qv_base::never;
    if (fighter.in_play) fighter.health = health_of(seen.health_share, fighter.full_health);
    if (!seen.fallen) fighter.fall.reset();
    fighter.in_hand = seen.in_hand;
    if (auto* gun = fighter.gun(seen.in_hand); gun && !*gun) gun->emplace();
    fighter.shield = seen.shield;
    fighter.hand.state = seen.hand;
    fighter.hand.swing = seen.swing;
    fighter.ability = seen.ability;
    fighter.ultimate.until = seen.ultimate ? qv_base::never : 0;
    set_ability_on(fighter, seen.ability_on);
    set_rooted(sim, number, seen.rooted);
    fighter.wave_left = seen.wave_left;
    fighter.unseen = false;
    game::find_ground(sim, fighter);
}

OwnFighter own_fighter(const Sim& sim, FighterId fighter) {
    return {sim.fighters[fighter],
            sensed_by(sim, fighter),
            effect_ends(sim, fighter),
            {marked_for(sim, fighter, MarkKind::through_walls), marked_for(sim, fighter, MarkKind::health)}};
}

std::vector<std::uint8_t> write_own(const OwnFighter& own) { return write(own, lay_out_own); }

std::optional<OwnFighter> read_own(const Sim& sim, FighterId fighter, Bytes record) {
    auto own = read(record, limits_of(sim), OwnFighter{.fighter = sim.fighters[fighter]}, lay_out_own);
    if (own && !can_act(own->fighter)) own.reset();
    return own;
}

void put_own(Sim& sim, const OwnFighter& own) {
    auto& fighter = sim.fighters[own.fighter.number];
    fighter = own.fighter;
    game::find_ground(sim, fighter);
    set_effects(sim, fighter.number, own.effects);
    set_marks(sim, own);
    std::erase_if(sim.biomes->sensed, [&](const Sensed& sensed) { return sensed.by == fighter.number; });
    for (const auto other : own.sensed) sim.biomes->sensed.push_back({fighter.number, other});
    sim.grenades_due = game::next_blast(sim);
}

std::vector<std::uint8_t> write_partner(const Partner& partner) { return write(partner, lay_out_partner); }

std::optional<Partner> read_partner(const Sim& sim, Bytes record) {
    return read(record, limits_of(sim), Partner{}, lay_out_partner);
}

void put_partner(Sim& sim, FighterId number, const Partner& partner) {
    auto& fighter = sim.fighters[number];
    if (!fighter.in_play) return;
    fighter.health = std::clamp(partner.health, 1, fighter.full_health);
    fighter.fall = partner.fall;
}

GuardianRecord write_guardian(const Guardian& guardian) { return write_fixed<44>(guardian, lay_out_guardian); }

std::optional<Guardian> read_guardian(Bytes record) { return read(record, {}, Guardian{}, lay_out_guardian); }

void put_guardian(Sim& sim, const Guardian& seen) {
    auto* guardian = game::find_guardian(sim, seen.number);
    if (!guardian) guardian = &sim.guardians->all.emplace_back();
    const auto up = geom::up_at(sim.arena->shape, seen.motion.position);
    *guardian = seen;
    guardian->motion.up = up;
    guardian->room = arena::room_under(site(sim), seen.motion.position);
}

}  // namespace qv_sim::state
