#include "qv_sim/game/perceive.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/daze.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

namespace {

constexpr std::uint64_t hearing_domain = 6;
constexpr float bullet_notice = 2;  // metres at which a passing bullet is felt
constexpr std::size_t beam_samples = 8;

// The eyes of one fighter, and what they reach.
struct Eyes {
    const Sim& sim;
    const Fighter& fighter;
    arena::Site site;
    Vec3 at;
    mutable std::optional<float> least_cosine = {};  // of half the field of view; cached on first use

    bool covers(Vec3 point) const {
        const Vec3 way = point - at;
        const float square = dot(way, way);
        const auto& rules = sim.config->perception;
        if (!(square <= rules.sight_range * rules.sight_range)) return false;
        if (!(rules.fov < 360)) return true;
        if (!least_cosine) least_cosine = geom::sin_cos_deg(rules.fov / 2).cos;
        return std::sqrt(square) * *least_cosine <= dot(way, fighter.motion.facing);
    }
    bool reach(Vec3 point) const {
        return arena::line_clear(site, arena::For::Sight, at, point) &&
               !is_hidden_by_dark(sim, fighter.number, at, point);
    }
    bool see(Vec3 point) const { return covers(point) && reach(point); }
};

void perceive_self(const Sim& sim, const Fighter& fighter, Self& self) {
    self.number = fighter.number;
    self.race = fighter.race;
    self.room = fighter.room;
    self.biome = biome_of(sim, fighter.room);
    self.position = fighter.motion.position;
    self.velocity = fighter.motion.velocity;
    self.up = fighter.motion.up;
    self.facing = fighter.motion.facing;
    self.eye = eyes(sim, fighter);
    self.grounded = fighter.motion.grounded;
    self.crouched = fighter.crouched;
    self.in_play = fighter.in_play;
    self.fallen = fighter.fall.has_value();
    self.health = fighter.health;
    self.full_health = fighter.full_health;
    self.stamina = fighter.stamina;
    self.winded = fighter.winded;
    self.in_hand = fighter.in_hand;
    self.guns = fighter.guns;
    self.grenades = fighter.grenades;
    self.hand = fighter.hand.state;
    self.cooling = fighter.cooling;
    self.switch_left = fighter.switch_left;
    self.reload_left = fighter.reload_left;
    self.bloom = fighter.bloom;
    self.shots = fighter.shots;
    self.ability = fighter.ability;
    self.shield = fighter.shield;
    self.bar_full = fighter.ultimate.charge >= full_bar(sim);
    self.ultimate_runs = fighter.ultimate.until != 0;
    self.zone = fighter.zone;
    const bool in_grass = has_trait(sim, fighter, config::RaceTrait::GrassCover);
    const auto& biomes = sim.config->biomes;
    const Tick cover = in_grass ? biomes.forest.conceal_time : biomes.lagoon.dive_time;
    self.cover_left = qv_base::ticks_between(fighter.cover_spent, cover);
    self.concealed = fighter.concealed;
    self.exposed = fighter.exposed;
    self.may_dive = !in_grass && has_trait(sim, fighter, config::RaceTrait::WaterWalker) && !fighter.exposed;
    self.dazed = is_dazed(sim, fighter.number);
    self.rooted = has_effect(sim, fighter.number, EffectKind::rooted);
    self.may_attack = may_attack(sim, fighter);
    self.skin_ready_at = fighter.skin_ready_at;
    self.phase_ready_at = fighter.phase_ready_at;
    self.hot_until = fighter.hot_until;
}

void perceive_match(const Sim& sim, FighterId viewer, Perception& perception) {
    perception.mode = sim.mode->kind;
    perception.phase = mode::phase_at(sim.mode->plan, sim.tick);
    if (!(perception.cube == sim.cube)) perception.cube = sim.cube;  // large, and rarely changed
    perception.lit = sim.lit;
    perception.avoid = {};
    for (const Blackout& blackout : sim.calendar->blackouts)
        if (blackout.announce <= sim.tick) perception.avoid |= blackout.rooms;
    const Twist* turning = sim.calendar->turning_at(sim.tick);
    perception.turning = turning ? std::optional(*turning) : std::nullopt;
    perception.forecast = sim.calendar->forecast;

    perception.core = sim.biomes->radiation.cores[sim.fighters[viewer].room];
    perception.living_enemies = 0;
    perception.allies.clear();
    const FighterSet allies = allies_of(sim, viewer);
    for (const Fighter& other : sim.fighters) {
        if (allies.has(other.number))
            perception.allies.push_back(
                {other.number, other.motion.position, other.room, other.health, other.race, other.in_play, other.fall});
        else if (other.number != viewer && other.is_alive())
            ++perception.living_enemies;
    }
}

void perceive_hits(const Sim& sim, FighterId viewer, Perception& perception) {
    perception.dealt.clear();
    perception.hit_from.reset();
    for (const Hit& hit : sim.hits) {
        if (hit.source == viewer) perception.dealt.push_back({hit.amount, hit.target});
        if (hit.target == viewer) perception.hit_from = hit.from;
    }
}

std::uint8_t blow_in(const Sim& sim, const Fighter& fighter) {
    if (fighter.strike_left == 0) return 0;
    const auto& strike = strike_config(sim, fighter.in_hand);
    return qv_base::saturate<std::uint8_t>(
        qv_base::ticks_between(strike.interval - strike.windup, fighter.strike_left));
}

SeenFighter as_seen(const Sim& sim, const Fighter& fighter) {
    return {fighter.number,    fighter.race,          fighter.motion.position, fighter.motion.velocity,
            fighter.motion.up, fighter.motion.facing, fighter.crouched,        fighter.fall.has_value(),
            fighter.room,      fighter.in_hand,       fighter.shield.phase,    blow_in(sim, fighter)};
}

// Whether the viewer senses another fighter through walls.
bool senses(const Sim& sim, const Fighter& viewer, FighterId other) {
    return std::ranges::any_of(sim.biomes->sensed,
                               [&](const Sensed& s) { return s.by == viewer.number && s.fighter == other; });
}

// An enemy with copies, agents or a statue is seen as whichever visible body is nearest.
void look_at_enemy(const Eyes& viewer, const Fighter& enemy, Perception& perception) {
    const Sim& sim = viewer.sim;
    const FighterId number = enemy.number;
    std::optional<SeenFighter> seen;
    const auto consider = [&](const Target& body, Vec3 velocity, Vec3 facing, Room room) {
        const bool nearer = !seen || distance(viewer.at, body.middle()) < distance(viewer.at, seen->position);
        if (!nearer || !viewer.covers(body.middle())) return;
        if (!viewer.reach(body.middle()) && !viewer.reach(body.high())) return;
        seen = as_seen(sim, enemy);
        seen->position = body.feet;
        seen->velocity = velocity;
        seen->up = body.up;
        seen->facing = facing;
        seen->crouched = body.crouched;
        seen->room = room;
    };
    if (const Statue* statue = statue_of(sim, number)) {
        consider(target_of(sim, enemy), {}, arena::world_direction(site(sim), statue->room, statue->facing),
                 statue->room);
    } else if (!hidden_from(sim, viewer.fighter.number, number) && !concealed_from(sim, viewer.at, number)) {
        consider(target_of(sim, enemy), enemy.motion.velocity, enemy.motion.facing, enemy.room);
    }
    for (const Helper& helper : sim.laid->helpers)
        if (helper.owner == number)
            consider(target_of(sim, helper), helper.motion.velocity, helper.motion.facing, helper.room);
    if (!seen && enemy.room == viewer.fighter.room && senses(sim, viewer.fighter, number)) seen = as_seen(sim, enemy);
    if (seen) perception.fighters.push_back(*seen);
}

// It mirrors its fighter's movements.
void look_at_decoy(const Eyes& viewer, const Decoy& decoy, Perception& perception) {
    if (!viewer.see(decoy.point + decoy.up)) return;
    const Fighter& fighter = viewer.sim.fighters[decoy.fighter];
    auto& seen = perception.fighters.emplace_back(as_seen(viewer.sim, fighter));
    const Vec3 velocity = fighter.motion.velocity;
    seen.position = decoy.point;
    seen.velocity = decoy.up * (2 * dot(velocity, decoy.up)) - velocity;
    seen.up = decoy.up;
    seen.facing = decoy.facing;
}

// Only items in the viewer's own room. Its diagonal rules most others out cheaply.
void look_for_items(const Eyes& viewer, Perception& perception) {
    const auto& arena = viewer.sim.arena->config;
    const float side = arena.room_flat_size + arena.edge_radius;
    const auto place = qv_cube::place_of(viewer.sim.cube, viewer.fighter.room);
    const auto is_here = [&](Vec3 point) {
        const auto [face, cell] = geom::spot_under(viewer.sim.arena->shape, point);
        return qv_cube::place_at(viewer.sim.cube.size, face, cell) == place;
    };
    for (const Item& item : viewer.sim.items) {
        const Vec3 way = item.point - viewer.at;
        if (dot(way, way) <= 2 * side * side && is_here(item.point) &&
            !is_hidden_by_dark(viewer.sim, viewer.fighter.number, viewer.at, item.point))
            perception.items.push_back({item.number, item.kind, item.point});
    }
}

void look_at_guardians(const Eyes& viewer, Perception& perception) {
    for (const Guardian& guardian : viewer.sim.guardians->all) {
        const Target body = target_of(viewer.sim, guardian);
        // Its hum is heard all over the room.
        if (guardian.room != viewer.fighter.room && !viewer.see(body.middle())) continue;
        perception.guardians.push_back({guardian.number, guardian.motion.position, guardian.motion.velocity,
                                        guardian.motion.up, guardian.room, guardian.health,
                                        guardian.shield.phase == ShieldPhase::open, guardian.beam_charge, guardian.aim,
                                        guardian.beam_charge > 0 && guardian.target == viewer.fighter.number});
    }
}

void look_around(const Eyes& viewer, Perception& perception) {
    const Sim& sim = viewer.sim;
    const FighterId number = viewer.fighter.number;
    const FighterSet allies = allies_of(sim, number);
    for (const Fighter& other : sim.fighters) {
        if (other.number == number || allies.has(other.number) || !other.is_alive()) continue;
        look_at_enemy(viewer, other, perception);
        if (other.fall && viewer.see(middle(sim, other))) perception.traces.push_back(other.motion.position);
    }
    for (const Decoy& decoy : sim.biomes->decoys)
        if (sees_decoy(sim, number, decoy.fighter)) look_at_decoy(viewer, decoy, perception);
    look_at_guardians(viewer, perception);
    look_for_items(viewer, perception);
}

// The heard direction is drawn at random from a disc around the true one, as wide as the hearing error.
Vec3 heard_direction(const Sim& sim, const Fighter& viewer, Vec3 ear, const HeardShot& shot) {
    const Vec3 way = shot.from - ear;
    const float distance = length(way);
    const Vec3 direction = distance > 0.0001f && std::isfinite(distance) ? way / distance : viewer.motion.facing;
    const auto [sin, cos] = geom::sin_cos_deg(sim.config->perception.hearing_error);
    const float error = sin / cos;
    if (!(error > 0)) return direction;

    const std::uint64_t index =
        std::uint64_t{sim.tick} * 65536 + std::uint64_t{viewer.number} * 256 + std::uint64_t{shot.shooter};
    auto stream = rng::Stream::keyed(sim.seed, hearing_domain, index);
    float a = 0, b = 0;
    do {
        a = 2 * stream.unit() - 1;
        b = 2 * stream.unit() - 1;
    } while (a * a + b * b > 1);
    const auto [first, second] = geom::frame_basis(direction, viewer.motion.up);
    const Vec3 heard = direction + first * (error * a) + second * (error * b);
    return geom::normalised(heard).value_or(direction);
}

void listen(const Eyes& viewer, Perception& perception) {
    const float range = viewer.sim.config->perception.hearing_range;
    for (const HeardShot& shot : viewer.sim.heard)
        if (shot.shooter != viewer.fighter.number && distance(shot.from, viewer.at) <= range)
            perception.sounds.push_back({heard_direction(viewer.sim, viewer.fighter, viewer.at, shot), shot.weapon});
}

bool comes_near(Vec3 eye, const Bullet& bullet) {
    const Vec3 way = eye - bullet.position;
    const float ahead = dot(way, bullet.direction);
    return ahead > 0 && dot(way, way) - ahead * ahead <= bullet_notice * bullet_notice;
}

// Whether one of a few points of a beam is in sight.
bool sees_beam(const Eyes& viewer, Vec3 from, Vec3 to) {
    const float length = distance(from, to);
    const auto steps = std::max(qv_base::saturate<std::size_t>(std::ceil(std::min(length, 1000.0f))), std::size_t{1});
    const auto point = [&](std::size_t i) {
        return from + (to - from) * (static_cast<float>(i) / static_cast<float>(steps));
    };
    std::size_t covered = 0;
    for (std::size_t i = 0; i <= steps; ++i) covered += viewer.covers(point(i));
    const std::size_t stride = (covered + beam_samples - 1) / beam_samples;
    for (std::size_t i = 0, nth = 0; i <= steps; ++i)
        if (viewer.covers(point(i)) && nth++ % stride == 0 && viewer.reach(point(i))) return true;
    return false;
}

void notice_dangers(const Eyes& viewer, Perception& perception) {
    const Sim& sim = viewer.sim;
    const FighterId number = viewer.fighter.number;
    for (const Bullet& bullet : sim.bullets)
        if (bullet.shooter != number && comes_near(viewer.at, bullet) && viewer.see(bullet.position))
            perception.bullets.push_back({bullet.position, bullet.direction * bullet.speed});
    for (const BeamTrace& beam : sim.beams) {
        if (beam.shooter == number) continue;
        const Vec3 corner = beam.corner.value_or(beam.to);
        if (sees_beam(viewer, beam.from, corner) || (beam.corner && sees_beam(viewer, corner, beam.to)))
            perception.beams.push_back({beam.shooter, beam.from, beam.to});
    }
    const float warn_radius = sim.config->weapons.grenade.warn_radius;  // also through walls
    for (const auto* grenades : {&sim.flying, &sim.lying})
        for (const Grenade& grenade : *grenades) {
            const bool seen = viewer.see(grenade.position);
            const bool felt = distance(middle(sim, viewer.fighter), grenade.position) < warn_radius;
            if (seen || felt || grenade.owner == number)
                perception.grenades.push_back({grenade.number, grenade.owner, grenade.position, grenade.velocity,
                                               geom::up_at(sim.arena->shape, grenade.position), grenade.blast_at,
                                               seen});
        }
}

}  // namespace

// Sight is refreshed in turn: each fighter has its own tick of the period.
void perceive(const Sim& sim, FighterId number, Perception& perception) {
    if (number >= sim.fighters.size()) return;
    const Fighter& fighter = sim.fighters[number];
    const Tick period = std::max<Tick>(sim.config->perception.sight_period, 1);
    const bool looks = perception.fighter != number || !perception.sight_tick ||
                       qv_base::ticks_between(*perception.sight_tick, sim.tick) >= period ||
                       (number + sim.tick) % period == 0;
    perception.fighter = number;
    perception.tick = sim.tick;
    perceive_self(sim, fighter, perception.self);
    perceive_match(sim, number, perception);
    perceive_hits(sim, number, perception);
    perception.sounds.clear();
    perception.bullets.clear();
    perception.beams.clear();
    perception.grenades.clear();
    if (looks) {
        perception.sight_tick = sim.tick;
        perception.fighters.clear();
        perception.guardians.clear();
        perception.items.clear();
        perception.traces.clear();
    }
    if (!fighter.is_alive()) return;

    const Eyes viewer{sim, fighter, site(sim), eyes(sim, fighter)};
    if (looks) look_around(viewer, perception);
    listen(viewer, perception);
    notice_dangers(viewer, perception);
}

}  // namespace qv_sim::game
