#include "qv_sim/state/seen_fighter.hpp"

#include <algorithm>

#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/state/replica.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_sim::state {
namespace {

constexpr float full_share = 255;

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

    wire.shield(seen.shield);
    wire.kind(seen.hand);
    std::uint8_t swing = seen.hand == HandState::lowering ? 0 : seen.swing;
    wire.fixed(swing);
    if (wire.reads()) wire.require(seen.hand != HandState::lowering || swing == 0);
    seen.swing = swing;

    const auto flags = wire.kind_and_flags(
        seen.ability, 0xE0, static_cast<std::uint8_t>(seen.ultimate << 5 | seen.rooted << 6 | seen.ability_on << 7));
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

// One flag says whether the ability of a fighter is running, whichever it is.
bool is_ability_on(const Sim& sim, const Fighter& fighter) {
    return fighter.ability && (fighter.held.on || fighter.held.end > sim.tick);
}
void set_ability_on(Fighter& fighter, bool on) {
    fighter.held.on = on && fighter.ability == config::Ability::Heal;
    fighter.held.end = on && !fighter.held.on ? qv_base::never : 0;
}

void set_rooted(Sim& sim, FighterId fighter, bool rooted) {
    if (rooted == game::has_effect(sim, fighter, EffectKind::rooted)) return;
    game::remove_effects(sim, fighter, fighter, EffectKind::rooted);
    if (rooted) game::apply_effect(sim, fighter, fighter, EffectKind::rooted, 0, qv_base::never);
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

SeenRecord write_seen(const SeenFighter& seen) { return write_record<29>(seen, lay_out_seen); }

std::optional<SeenFighter> read_seen(const Sim& sim, std::span<const std::uint8_t> record) {
    return read_record(record, limits_of(sim), SeenFighter{}, lay_out_seen);
}

void place_fighter(Sim& sim, FighterId number, const SeenFighter& seen) {
    auto& fighter = sim.fighters[number];
    if (!seen.in_play) mark_dead(sim, number, sim.tick);
    if (seen.fallen && !fighter.fall) fighter.end<Deeds>();
    fighter.motion = seen.motion;
    fighter.crouched = seen.crouched;
    fighter.concealed = seen.concealed;
    fighter.hot_until.reset();
    if (seen.hot) fighter.hot_until = qv_base::never;
    if (fighter.in_play) fighter.health = health_of(seen.health_share, fighter.full_health);
    if (fighter.fall.has_value() != seen.fallen) fighter.fall = seen.fallen ? std::optional(Fall{}) : std::nullopt;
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
    game::update_ground(sim, fighter);
}

}  // namespace qv_sim::state
