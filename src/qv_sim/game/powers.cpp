#include "qv_sim/game/powers.hpp"

#include <algorithm>
#include <array>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/daze.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Race;
using config::RaceUltimate;

constexpr std::uint64_t turret_domain = 274;
constexpr Tick renewed = 2;  // an effect that is put anew every tick lasts into the next one

const RaceUltimate& rules_of(const Sim& sim, const Fighter& fighter) {
    return sim.config->races.race(fighter.race).ultimate;
}

// --- Whom it reaches and what that does to them ---

template <class Wanted>
FighterSet enemies_who(const Sim& sim, const Fighter& fighter, Wanted&& wanted) {
    FighterSet set;
    for (const auto& other : sim.fighters)
        if (other.is_standing() && are_enemies(sim, fighter.number, other.number) && wanted(other))
            set.add(other.number);
    return set;
}

// Walls don't matter.
FighterSet enemies_in_range(const Sim& sim, const Fighter& fighter) {
    const float radius = rules_of(sim, fighter).radius;
    return enemies_who(sim, fighter, [&](const Fighter& other) {
        const Vec3 way = other.motion.position - fighter.motion.position;
        return dot(way, way) <= radius * radius;
    });
}

std::optional<FighterId> nearest_enemy(const Sim& sim, const Fighter& fighter) {
    std::optional<FighterId> nearest;
    float least = 0;
    for (const FighterId other : enemies_who(sim, fighter, [](const Fighter&) { return true; })) {
        const float away = distance(sim.fighters[other].motion.position, fighter.motion.position);
        if (nearest && !(away < least)) continue;
        nearest = other;
        least = away;
    }
    return nearest;
}

void hurt(Sim& sim, const Fighter& fighter, FighterId target, std::int32_t amount) {
    if (amount <= 0) return;
    sim.damage.push_back(
        {.target = target, .amount = amount, .from = eyes(sim, fighter), .cause = by_ultimate(fighter.number)});
}

void hurt_each_second(Sim& sim, const Fighter& fighter, FighterId target) {
    hurt(sim, fighter, target, each_tick(rules_of(sim, fighter).damage, sim.laid->drain_rests[target]));
}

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

// These hold through the very tick in which the ultimate ends, whichever way it does.
constexpr bool lasts(EffectKind kind) {
    return kind == EffectKind::reflects || kind == EffectKind::unseen || kind == EffectKind::harm;
}

void put_own_effects(Sim& sim, const Fighter& fighter) {
    const auto& rules = rules_of(sim, fighter);
    for (const auto& [race, kind, value] : own_effects)
        if (race == fighter.race)
            put_effect(sim, fighter.number, fighter.number, kind, value ? rules.*value : 0,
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
                   .gap = rules_of(sim, fighter).gap,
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
            .harm_share = rules_of(sim, fighter).harm_share,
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

bool is_due(Tick elapsed, Tick period) { return period == 0 || elapsed % period == 0; }

void fire_turret(Sim& sim, Fighter& fighter, Tick elapsed) {
    const auto& rules = rules_of(sim, fighter);
    if (!is_due(elapsed, rules.period)) return;
    const auto targets = enemies_in_range(sim, fighter);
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
        put_effect(sim, fighter.number, enemy, EffectKind::rooted, 0, renewed);
        put_effect(sim, fighter.number, enemy, EffectKind::no_attack, 0, renewed);
        if (!sim.config->races.race(sim.fighters[enemy].race).light_proof) hurt_each_second(sim, fighter, enemy);
    }
}

// --- Plants: roots ---

RootPoint root_point(Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float far = length(way);
    return {to, far > 0 ? way * (1 / far) : Vec2{1, 0}};
}

// The roots come into a room at the point that is nearest to the plant.
Roots roots_into(const Sim& sim, const Fighter& plant, Room room) {
    const float side = sim.arena->config.room_flat_size;
    const Vec3 place = arena::room_coords(site(sim), room, plant.motion.position);
    const Vec2 start{std::clamp(place.x, 0.0f, side), std::clamp(place.y, 0.0f, side)};
    return {.owner = plant.number,
            .room = room,
            .end = plant.ultimate.until,
            .points = {root_point({place.x, place.y}, start)}};
}

void take_root(Sim& sim, Fighter& plant) {
    const auto enemies = enemies_in_range(sim, plant);
    const auto here = site(sim);
    RoomSet rooms;
    for (const FighterId enemy : enemies) {
        put_effect(sim, plant.number, enemy, EffectKind::rooted, 0, rules_of(sim, plant).time);
        rooms.add(sim.fighters[enemy].room);
    }
    for (const Room room : rooms) {
        auto roots = roots_into(sim, plant, room);
        for (const FighterId enemy : enemies) {
            if (sim.fighters[enemy].room != room) continue;
            const Vec3 feet = arena::room_coords(here, room, sim.fighters[enemy].motion.position);
            roots.points.push_back(root_point(roots.points.front().at, {feet.x, feet.y}));
        }
        lay(*sim.laid, std::move(roots));
    }
}

void hold_with_roots(Sim& sim, Fighter& plant, Tick elapsed) {
    const auto& rules = rules_of(sim, plant);
    FighterSet held;
    for (const auto& effect : sim.laid->effects)
        if (effect.source == plant.number && is_root(sim, effect)) held.add(effect.fighter);
    for (const FighterId number : held) {
        const auto& fighter = sim.fighters[number];
        if (fighter.race == Race::Geodes && fighter.ultimate.until != 0)
            remove_effects(sim, plant.number, number, EffectKind::rooted);
        else if (is_due(elapsed, rules.period) && fighter.is_standing())
            hurt(sim, plant, number, hundredths(rules.damage));
    }
}

// --- Quantums: what hurts one hurts all ---

void entangle(Sim& sim, Fighter& fighter) {
    const auto enemies = enemies_in_range(sim, fighter);
    if (enemies.empty()) return;
    lay(*sim.laid, Tangle{.members = enemies, .end = fighter.ultimate.until, .owner = fighter.number});
}

void pay_for_entanglement(Sim& sim, Fighter& fighter, Tick) { hurt_each_second(sim, fighter, fighter.number); }

// --- Isotopes: an outburst of radiation ---

void burst_out(Sim& sim, Fighter& fighter, Tick) {
    const Tick until = fighter.ultimate.until;
    for (const FighterId enemy : enemies_in_range(sim, fighter)) {
        put_outburst(sim, {until, enemy, rules_of(sim, fighter).damage, false, fighter.number});
        put_outburst(sim, {until, enemy, 0, true, fighter.number});
        put_effect(sim, fighter.number, enemy, EffectKind::unhealable, 0, renewed);
    }
}

// --- Cult: darkness over a face ---

FighterSet enemies_in(const Sim& sim, const Fighter& fighter, const RoomSet& rooms) {
    return enemies_who(sim, fighter, [&](const Fighter& other) { return rooms.has(other.room); });
}

// The keeper of the dark takes what it lacks, from one enemy after another.
void leech(Sim& sim, Fighter& keeper, const FighterSet& enemies) {
    const float kept = rules_of(sim, keeper).keep_share;
    const auto full = sim.numbers->stamina->full;
    const auto stamina_floor = qv_base::saturate<std::uint32_t>(qv_base::round_half_away(double{kept} * full));
    std::int32_t lacking = keeper.full_health - keeper.health;
    for (const FighterId number : enemies) {
        auto& enemy = sim.fighters[number];
        const std::int32_t floor = scaled(enemy.full_health, kept);
        const std::int32_t taken = std::clamp(enemy.health - floor, 0, lacking);
        if (taken > 0)
            sim.laid->drains.push_back({.target = number,
                                        .source = keeper.number,
                                        .amount = taken,
                                        .floor = floor,
                                        .from = eyes(sim, keeper)});
        lacking -= taken;

        const auto spare = enemy.stamina - std::min(enemy.stamina, stamina_floor);
        const auto drunk = std::min(spare, full - std::min(keeper.stamina, full));
        spend_stamina(sim, enemy, drunk);
        gain_stamina(sim, keeper, drunk);
    }
}

void darken_face(Sim& sim, Fighter& fighter) {
    const auto rooms = qv_cube::rooms_on_face(sim.cube, qv_cube::face_of(sim.cube, fighter.room));
    lay(*sim.laid, Eclipse{.rooms = rooms, .end = fighter.ultimate.until, .owner = fighter.number});
    leech(sim, fighter, enemies_in(sim, fighter, rooms));
}

void keep_dark(Sim& sim, Fighter& fighter, Tick) {
    RoomSet dark;
    for (const auto& eclipse : sim.laid->eclipses)
        if (eclipse.owner == fighter.number) dark |= eclipse.rooms;
    for (const FighterId enemy : enemies_in(sim, fighter, dark)) hurt_each_second(sim, fighter, enemy);
    if (dark.has(fighter.room))
        put_effect(sim, fighter.number, fighter.number, EffectKind::shot_power, rules_of(sim, fighter).shot_factor,
                   renewed);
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

bool is_down_from(const Sim& sim, const Fighter& fighter, FighterId other) {
    return std::ranges::any_of(sim.laid->effects, [&](const Effect& effect) {
        return effect.source == fighter.number && effect.fighter == other && effect.kind == EffectKind::on_knees;
    });
}

void run_down(Sim& sim, Fighter& fighter, Tick) {
    const auto& rules = rules_of(sim, fighter);
    const auto touched = enemies_who(sim, fighter, [&](const Fighter& other) { return touches(sim, fighter, other); });
    for (const FighterId enemy : touched) {
        if (is_down_from(sim, fighter, enemy)) continue;
        hurt(sim, fighter, enemy, hundredths(rules.damage));
        put_effect(sim, fighter.number, enemy, EffectKind::on_knees, 0, rules.knees_time);
        sim.events.push_back(Rammed{enemy, fighter.number});
    }
}

// --- Mycelians call copies of themselves, Cybers agents ---

void call_copies(Sim& sim, Fighter& fighter) { call_helpers(sim, fighter, HelperKind::copy); }
void confuse(Sim& sim, Fighter& fighter, Tick) {
    for (const FighterId enemy : enemies_in_range(sim, fighter)) daze(sim, enemy, renewed);
}
void call_agents(Sim& sim, Fighter& fighter) { call_helpers(sim, fighter, HelperKind::agent); }

// --- All of them ---

struct Power {
    void (*start)(Sim&, Fighter&) = nullptr;
    void (*run)(Sim&, Fighter&, Tick elapsed) = nullptr;
};
constexpr std::array<Power, config::race_count> powers = {{
    {nullptr, breach},                 // Humans
    {leave_statue, watch_spirit},      // Reptilians
    {set_up_turret, fire_turret},      // Robots
    {},                                // Geodes
    {call_copies, confuse},            // Mycelians
    {nullptr, shine},                  // Selenites
    {take_root, hold_with_roots},      // Plants
    {entangle, pay_for_entanglement},  // Quantums
    {call_agents, nullptr},            // Cybers
    {nullptr, burst_out},              // Isotopes
    {darken_face, keep_dark},          // Cult
    {begin_charge, run_down},          // Minotaurs
}};
const Power& power_of(const Fighter& fighter) { return powers[static_cast<std::size_t>(fighter.race)]; }

}  // namespace

void start_power(Sim& sim, Fighter& fighter) {
    put_own_effects(sim, fighter);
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

bool is_root(const Sim& sim, const Effect& effect) {
    return effect.kind == EffectKind::rooted && effect.source != effect.fighter &&
           sim.fighters[effect.source].race == Race::Plants;
}

// What ultimates do to a member never passes on, so nothing echoes.
void pass_harm_on(Sim& sim, const Damage& damage, std::int32_t dealt) {
    if (dealt <= 0) return;
    for (std::size_t i = 0; i < sim.laid->tangles.size(); ++i) {
        const auto [members, end, owner] = sim.laid->tangles[i];
        const bool own_cost = damage.target == owner && damage.cause == by_ultimate(owner);
        if ((damage.target != owner && !members.has(damage.target)) || own_cost) continue;
        Damage passed{.amount = dealt, .from = eyes(sim, sim.fighters[owner]), .cause = by_ultimate(owner)};
        for (const FighterId member : members) {
            if (member == damage.target) continue;
            passed.target = member;
            deal_damage(sim, passed);
        }
        if (damage.target == owner) continue;
        passed.target = owner;
        passed.amount = scaled(dealt, rules_of(sim, sim.fighters[owner]).harm_share);
        deal_damage(sim, passed);
    }
}

FighterSet ultimate_reach(const Sim& sim, FighterId number) {
    const auto& fighter = sim.fighters[number];
    if (fighter.race == Race::Cult)
        return enemies_in(sim, fighter, qv_cube::rooms_on_face(sim.cube, qv_cube::face_of(sim.cube, fighter.room)));
    if (fighter.race != Race::Humans) return enemies_in_range(sim, fighter);
    FighterSet reached;
    if (const auto nearest = nearest_enemy(sim, fighter)) reached.add(*nearest);
    return reached;
}

}  // namespace qv_sim::game
