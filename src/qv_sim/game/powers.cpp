#include "qv_sim/game/powers.hpp"

#include <algorithm>
#include <array>

#include "qv_base/table.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/daze.hpp"
#include "qv_sim/game/eclipse.hpp"
#include "qv_sim/game/entanglement.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/reach.hpp"
#include "qv_sim/game/roots.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Race;
using config::RaceUltimate;

constexpr std::uint64_t turret_domain = 274;

// --- What fighters put on themselves ---

struct OwnEffect {
    Race race{};
    EffectKind kind{};
    float RaceUltimate::*value = nullptr;  // none: 0
};
constexpr std::array own_effects = {
    OwnEffect{Race::Reptilians, EffectKind::unseen},
    OwnEffect{Race::Reptilians, EffectKind::shot_power, &RaceUltimate::shot_factor},
    OwnEffect{Race::Robots, EffectKind::rooted},
    OwnEffect{Race::Robots, EffectKind::no_attack},
    OwnEffect{Race::Geodes, EffectKind::no_jump},
    OwnEffect{Race::Geodes, EffectKind::reflects},
    OwnEffect{Race::Geodes, EffectKind::speed, &RaceUltimate::speed},
    OwnEffect{Race::Geodes, EffectKind::harm},
    OwnEffect{Race::Selenites, EffectKind::no_attack},
    OwnEffect{Race::Selenites, EffectKind::speed, &RaceUltimate::speed},
    OwnEffect{Race::Minotaurs, EffectKind::charging},
    OwnEffect{Race::Minotaurs, EffectKind::speed, &RaceUltimate::speed},
    OwnEffect{Race::Minotaurs, EffectKind::revealed},
};

// These still hold in the tick in which the ultimate ends: clear_power removes them, not their end tick.
constexpr bool lasts(EffectKind kind) {
    return kind == EffectKind::reflects || kind == EffectKind::unseen || kind == EffectKind::harm;
}

void apply_own_effects(Sim& sim, const Fighter& fighter) {
    const auto& rules = ultimate_of(sim, fighter);
    for (const auto& [race, kind, value] : own_effects)
        if (race == fighter.race)
            apply_effect(sim, fighter.number, fighter.number, kind, value ? rules.*value : 0,
                         lasts(kind) ? qv_base::never : Tick{rules.time});
}

// --- Humans: the nearest enemy shows through walls, and bullets turn to it ---

void breach(Sim& sim, Fighter& fighter, Tick) {
    auto& laid = *sim.laid;
    const auto link = std::ranges::find(laid.links, fighter.number, &Link::owner);
    if (link != laid.links.end() && sim.fighters[link->target].is_standing()) return;
    if (link != laid.links.end()) laid.links.erase(link);

    const auto target = nearest_enemy(sim, fighter);
    const Tick until = fighter.ultimate.until;
    FighterSet seers = allies_of(sim, fighter.number);
    seers.add(fighter.number);
    FighterSet seen;
    if (target) seen.add(*target);
    for (const auto kind : {MarkKind::through_walls, MarkKind::health})
        put_mark(laid, {.seen = seen, .seers = seers, .end = until, .fighter = fighter.number, .kind = kind});
    if (!target) return;
    lay(laid, Link{.owner = fighter.number,
                   .target = *target,
                   .gap = ultimate_of(sim, fighter).gap,
                   .end = until,
                   .first_shot = sim.next_shot,
                   .first_tick = sim.tick});
}

// --- Reptilians: a statue is hit while the spirit runs free, until it attacks ---

Statue statue_at(const Sim& sim, const Fighter& fighter) {
    const auto here = site(sim);
    const auto& motion = fighter.motion;
    return {.owner = fighter.number,
            .room = fighter.room,
            .place = arena::room_coords(here, fighter.room, motion.position),
            .facing = arena::room_direction(here, fighter.room, motion.facing),
            .crouched = fighter.crouched,
            .grounded = motion.grounded,
            .harm_share = ultimate_of(sim, fighter).harm_share,
            .weapon = fighter.in_hand};
}

void leave_statue(Sim& sim, Fighter& fighter) { sim.laid->statues.push_back(statue_at(sim, fighter)); }

void watch_spirit(Sim& sim, Fighter& fighter, Tick elapsed) {
    if (elapsed > 0 && sim.laid->attacked.has(fighter.number)) end_ultimate(sim, fighter.number);
}

// --- Robots: a turret that can't move ---

void set_up_turret(Sim& sim, Fighter& fighter) {
    sim.laid->turrets.push_back({.owner = fighter.number, .point = fighter.motion.position, .up = fighter.motion.up});
}

void fire_turret(Sim& sim, Fighter& fighter, Tick elapsed) {
    const auto& rules = ultimate_of(sim, fighter);
    if (!is_due(elapsed, rules.period)) return;
    const Vec3 muzzle = fighter.motion.position + fighter.motion.up * eye_height(sim, false);
    auto targets = enemies_in_range(sim, fighter);
    for (const FighterId enemy : FighterSet(targets))
        if (!can_hit(sim, fighter.number, muzzle, enemy)) targets.remove(enemy);
    if (targets.empty()) return;
    auto draw = rng::Stream::keyed(sim.seed, turret_domain, std::uint64_t{sim.tick} * 256 + fighter.number);
    const auto picked = draw.below(static_cast<std::uint32_t>(targets.size()));
    sim.shot_orders.push_back({.shooter = fighter.number,
                               .target = *std::next(targets.begin(), picked),
                               .weapon = config::Weapon::Rifle,
                               .damage = hundredths(rules.damage)});
}

// --- Selenites: white light holds and burns ---

void shine(Sim& sim, Fighter& fighter, Tick) {
    for (const FighterId enemy : enemies_in_range(sim, fighter)) {
        apply_effect(sim, fighter.number, enemy, EffectKind::rooted, 0, renewed);
        apply_effect(sim, fighter.number, enemy, EffectKind::no_attack, 0, renewed);
        if (!sim.config->races.race(sim.fighters[enemy].race).light_proof) hurt_over_time(sim, fighter, enemy);
    }
}

// --- Isotopes: an outburst of radiation ---

void burst_out(Sim& sim, Fighter& fighter, Tick) {
    const Tick until = fighter.ultimate.until;
    for (const FighterId enemy : enemies_in_range(sim, fighter)) {
        apply_outburst(sim, {until, enemy, ultimate_of(sim, fighter).damage, false, fighter.number});
        apply_outburst(sim, {until, enemy, 0, true, fighter.number});
        apply_effect(sim, fighter.number, enemy, EffectKind::unhealable, 0, renewed);
    }
}

// --- Minotaurs: a charge ---

void begin_charge(Sim& sim, Fighter& fighter) {
    sim.laid->charges.push_back({.owner = fighter.number, .heading = fighter.motion.facing});
}

bool touches(const Sim& sim, const Fighter& fighter, const Fighter& other) {
    const auto& body = sim.config->fighter;
    const Vec3 way = other.motion.position - fighter.motion.position;
    const float above = dot(way, fighter.motion.up);
    const float reach = 2 * body.capsule_radius + sim.config->biomes.labyrinth.ram_reach;
    return std::abs(above) <= body.capsule_height && length(way - fighter.motion.up * above) <= reach;
}

bool has_knocked_down(const Sim& sim, const Fighter& fighter, FighterId other) {
    return std::ranges::any_of(sim.laid->effects, [&](const Effect& effect) {
        return effect.source == fighter.number && effect.fighter == other && effect.kind == EffectKind::on_knees;
    });
}

void run_down(Sim& sim, Fighter& fighter, Tick) {
    const auto& rules = ultimate_of(sim, fighter);
    for (const FighterId enemy : enemies_of(sim, fighter)) {
        if (!touches(sim, fighter, sim.fighters[enemy]) || has_knocked_down(sim, fighter, enemy)) continue;
        hurt(sim, fighter, enemy, hundredths(rules.damage));
        apply_effect(sim, fighter.number, enemy, EffectKind::on_knees, 0, rules.knees_time);
        sim.events.push_back(Rammed{enemy, fighter.number});
    }
}

// --- Mycelians summon copies of themselves, Cybers agents ---

void summon_copies(Sim& sim, Fighter& fighter) { summon_helpers(sim, fighter, HelperKind::copy); }
void confuse(Sim& sim, Fighter& fighter, Tick) {
    for (const FighterId enemy : enemies_in_range(sim, fighter)) daze(sim, enemy, renewed);
}
void summon_agents(Sim& sim, Fighter& fighter) { summon_helpers(sim, fighter, HelperKind::agent); }

// --- All of them ---

struct Power {
    void (*start)(Sim&, Fighter&) = nullptr;
    void (*run)(Sim&, Fighter&, Tick elapsed) = nullptr;
};
constexpr qv_base::Table<config::Race, Power> powers{{
    {nullptr, breach},                 // Humans
    {leave_statue, watch_spirit},      // Reptilians
    {set_up_turret, fire_turret},      // Robots
    {},                                // Geodes
    {summon_copies, confuse},          // Mycelians
    {nullptr, shine},                  // Selenites
    {grow_roots, hold_with_roots},     // Plants
    {entangle, pay_for_entanglement},  // Quantums
    {summon_agents, nullptr},          // Cybers
    {nullptr, burst_out},              // Isotopes
    {darken_face, keep_dark},          // Cult
    {begin_charge, run_down},          // Minotaurs
}};
const Power& power_of(const Fighter& fighter) { return powers[fighter.race]; }

}  // namespace

void start_power(Sim& sim, Fighter& fighter) {
    apply_own_effects(sim, fighter);
    if (const auto start = power_of(fighter).start) start(sim, fighter);
}

void run_power(Sim& sim, Fighter& fighter, Tick elapsed) {
    if (const auto run = power_of(fighter).run) run(sim, fighter, elapsed);
}

void clear_power(Sim& sim, const Fighter& fighter) {
    const FighterId number = fighter.number;
    for (const auto& own : own_effects)
        if (own.race == fighter.race) remove_effects(sim, number, number, own.kind);
    if (fighter.race == Race::Cult) remove_effects(sim, number, number, EffectKind::shot_power);
    clear_laid(*sim.laid, number);
    dismiss_helpers(sim, number, fighter.is_standing() ? HelperEnd::time : HelperEnd::owner_dead);
    std::erase_if(sim.biomes->radiation.outbursts, [&](const Outburst& burst) { return burst.source == number; });
}

}  // namespace qv_sim::game
