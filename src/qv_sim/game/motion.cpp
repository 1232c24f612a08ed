#include "qv_sim/game/motion.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/wall_phase.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/movement/movement.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

using config::ZoneKind;

constexpr float start_time = 0.1f;         // s from standing to a full run
constexpr float charge_turn = 3;           // degrees a tick by which a charging fighter turns to its look
constexpr float steepest_standing = 0.1f;  // m/s up or down that still count as standing
constexpr float highest_on_ground = 0.5f;  // m; whatever stands higher stands on an object

const config::RaceConfig& race_of(const Sim& sim, const Fighter& fighter) {
    return sim.config->races.race(fighter.race);
}

// A replica hears only later that a charge has ended, so the time is checked as well.
Charge* charge_of(Sim& sim, const Fighter& fighter) {
    if (sim.tick > fighter.ultimate.until) return nullptr;
    const auto charge = std::ranges::find(sim.laid->charges, fighter.number, &Charge::owner);
    return charge == sim.laid->charges.end() ? nullptr : &*charge;
}

Vec2 clamp_length(Vec2 way, float most) {
    const float size = length(way);
    if (!std::isfinite(size)) return {};
    return size > most ? way * (most / size) : way;
}

float speed_of(const Sim& sim, const Fighter& fighter) {
    const auto& config = sim.config->fighter;
    float speed = config.run_speed * factors_of(sim, fighter.number).speed;
    if (has_biome_features(sim) && fighter.zone == ZoneKind::Water &&
        !has_trait(sim, fighter, config::RaceTrait::WaterWalker))
        speed *= sim.config->biomes.lagoon.speed_factor;
    if (!fighter.fall && is_on_knees(sim, fighter.number))
        speed = std::min(speed, config.knees_speed / (config.walk_speed_factor * config.crouch_speed_factor));
    return speed;
}

movement::MoveTerms terms_of(const Sim& sim, const Fighter& fighter) {
    const auto& config = sim.config->fighter;
    auto terms = terms_in(sim, fighter.room);
    terms.speed = speed_of(sim, fighter);
    terms.backward_factor = config.backward_speed_factor;
    terms.crouch_factor = config.crouch_speed_factor;
    terms.jump_speed = std::sqrt(2 * terms.gravity * config.jump_height);
    terms.body = body(sim, fighter);
    return terms;
}

// A charge runs straight ahead and turns to the look only gradually.
Vec2 steer_charge(const Fighter& fighter, Vec3 look, Charge& charge) {
    const Vec3 up = fighter.motion.up;
    const auto [forward, right] = geom::frame_basis(up, geom::normalised(look).value_or(fighter.motion.facing));
    const auto [heading, side] = geom::frame_basis(up, charge.heading);
    const auto [most_sin, most_cos] = geom::sin_cos_deg(charge_turn);
    const bool near = dot(heading, forward) >= most_cos;
    charge.heading = near ? forward : heading * most_cos + side * (dot(side, forward) < 0 ? -most_sin : most_sin);
    return {dot(charge.heading, right), dot(charge.heading, forward)};
}

std::uint32_t rest_gain(const Sim& sim, const Fighter& fighter) {
    const auto& race = race_of(sim, fighter);
    std::uint32_t gain = sim.numbers->stamina->rest_gain;
    const auto times = [&gain](float factor) {
        gain = qv_base::saturate<std::uint32_t>(qv_base::round_half_away(static_cast<float>(gain) * factor));
    };
    if (fighter.forging) return 0;
    if (has_biome_features(sim) && is_host(sim, fighter, config::Biome::ServerRoom) && fighter.zone == ZoneKind::Track)
        times(sim.config->biomes.server_room.charge_factor);
    if (race.radiation_proof && sim.biomes->radiation.exposures[fighter.number].left > 0)
        times(race.radiation_proof->stamina_rest);
    return gain;
}

void update_stamina(Sim& sim, Fighter& fighter, bool runs) {
    const auto& numbers = *sim.numbers->stamina;
    const auto shield = fighter.shield.phase;
    std::uint32_t cost = runs ? numbers.run_cost : 0;
    if (shield == ShieldPhase::opening || shield == ShieldPhase::open) cost += numbers.shield_cost;
    if (fighter.held.on) cost += numbers.heal_cost;
    if (cost > 0)
        spend_stamina(sim, fighter, cost);
    else
        gain_stamina(sim, fighter, rest_gain(sim, fighter));
}

// Input counts as running if it is closer to a run than to a walk.
bool wants_to_run(const Sim& sim, Vec2 way) { return length(way) > (1 + sim.config->fighter.walk_speed_factor) / 2; }

bool can_jump(const Sim& sim, const Fighter& fighter) {
    const Factors& factors = factors_of(sim, fighter.number);
    return !factors.has(EffectKind::rooted) && !factors.has(EffectKind::no_jump) && !is_on_knees(sim, fighter.number);
}

void walk(Sim& sim, const arena::Site& site, Fighter& fighter, const Command& command) {
    const bool rooted = has_effect(sim, fighter.number, EffectKind::rooted);
    Charge* charge = rooted ? nullptr : charge_of(sim, fighter);
    fighter.crouched = (command.crouch && !charge) || is_on_knees(sim, fighter.number);

    auto terms = terms_of(sim, fighter);
    Vec2 way = rooted ? Vec2{} : clamp_length(command.wish, 1);
    const bool runs = !charge && !fighter.crouched && !fighter.winded && wants_to_run(sim, way);
    if (charge) {
        way = steer_charge(fighter, command.look, *charge);
        terms.backward_factor = 1;
    }
    if (!runs && (!charge || fighter.crouched)) way = clamp_length(way, sim.config->fighter.walk_speed_factor);
    if (runs || charge) sim.biomes->garden[fighter.number].ran_at = sim.tick;

    update_stamina(sim, fighter, runs);
    const bool jumps = command.jump && can_jump(sim, fighter);
    movement::step(site, terms, {way, command.look, jumps, fighter.crouched}, fighter.motion);
    phase_through_wall(sim, fighter, way);
}

// The fallen neither spend nor gain stamina.
void crawl(Sim& sim, const arena::Site& site, Fighter& fighter, const Command& command) {
    const auto& fallen = sim.config->modes.battle_royale.fallen;
    const bool rooted = has_effect(sim, fighter.number, EffectKind::rooted);
    auto terms = terms_of(sim, fighter);
    terms.crouch_factor = 1;  // the crawl is already a share of the walk
    if (has_biome_features(sim) && fighter.zone == ZoneKind::Lava) terms.speed *= fallen.crawl_lava;
    const Vec2 way = clamp_length(command.wish, sim.config->fighter.walk_speed_factor) * (rooted ? 0 : fallen.crawl);
    movement::step(site, terms, {.direction = way, .look = command.look, .crouch = true}, fighter.motion);
}

void move_apart(Sim& sim, const arena::Site& site, const TickContext& tick) {
    std::array<movement::CrowdBody, 256> crowd;
    std::array<Vec3, 256> before;
    std::size_t count = 0;
    std::size_t own = 0;
    for (auto& fighter : sim.fighters) {
        before[fighter.number] = fighter.motion.position;
        if (!fighter.in_play || fighter.unseen) continue;
        if (tick.own == fighter.number) own = count;
        const bool stands = fighter.conduct != Conduct::plays || has_effect(sim, fighter.number, EffectKind::rooted);
        crowd[count++] = {&fighter.motion, stands};
    }
    const std::span bodies(crowd.data(), count);
    const arena::Body body{sim.config->fighter.capsule_radius, sim.config->fighter.capsule_height};
    if (!tick.is_replica())
        movement::separate_all(body, bodies);
    else if (const auto& it = sim.fighters[*tick.own]; it.in_play && !it.unseen)
        movement::separate_one(body, bodies, own);
    for (auto& fighter : sim.fighters)
        movement::keep_out_of_solids(site, game::body(sim, fighter), fighter.motion, before[fighter.number]);
}

// A zone acts on those who stand on it. A fighter that jumps up from it still counts as on it while above the same kind
// of zone; one that jumps over it from elsewhere does not.
const arena::Zone* zone_under(const arena::Site& site, const Fighter& fighter, Room room) {
    const auto& motion = fighter.motion;
    const auto* below = zone_at(site, room, motion.position);
    if (!below) return nullptr;
    const bool stands = motion.grounded && std::abs(dot(motion.velocity, motion.up)) <= steepest_standing;
    const bool is_on =
        stands ? geom::height_at(site.arena.shape, motion.position) <= highest_on_ground : fighter.zone == below->kind;
    return is_on ? below : nullptr;
}

void update_ground(Sim& sim, const arena::Site& site, Fighter& fighter) {
    const Room room = arena::room_under(site, fighter.motion.position);
    if (room != fighter.room) sim.changed_rooms.add(fighter.number);
    const auto* zone = zone_under(site, fighter, room);
    fighter.room = room;
    fighter.zone = zone ? std::optional(zone->kind) : std::nullopt;
    fighter.zone_piece = zone ? static_cast<std::uint8_t>(zone - site.arena.layouts[room].zones.data()) : no_piece;
}

}  // namespace

movement::MoveTerms terms_in(const Sim& sim, Room room) {
    const bool light = has_biome_features(sim) && biome_of(sim, room) == config::Biome::Regolith;
    return {.acceleration = sim.config->fighter.run_speed / start_time,
            .air_factor = sim.config->fighter.air_control,
            .gravity = sim.config->arena.gravity,
            .gravity_factor = light ? sim.config->biomes.regolith.gravity_factor : 1};
}

void update_ground(Sim& sim, Fighter& fighter) { update_ground(sim, site(sim), fighter); }

void replay_move(Sim& sim, FighterId number, const Command& command, movement::Motion& motion, Vec3& heading) {
    Fighter& fighter = sim.fighters[number];
    const Fighter now = fighter;
    const auto charges = sim.laid->charges;
    const auto ran_at = sim.biomes->garden[number].ran_at;
    const auto events = sim.events.size();
    Charge* charge = charge_of(sim, fighter);
    if (charge) charge->heading = heading;
    fighter.motion = motion;
    if (fighter.fall)
        crawl(sim, site(sim), fighter, command);
    else
        walk(sim, site(sim), fighter, command);
    motion = fighter.motion;
    if (charge) heading = charge->heading;
    fighter = now;
    sim.laid->charges = charges;
    sim.biomes->garden[number].ran_at = ran_at;
    sim.events.erase(sim.events.begin() + static_cast<std::ptrdiff_t>(events), sim.events.end());
}

void move_fighters(Sim& sim, TickContext& tick) {
    const auto here = site(sim);
    for (auto& fighter : sim.fighters) {
        if (!fighter.in_play || !tick.acts(fighter.number)) continue;
        const auto& command = sim.commands[fighter.number];
        if (fighter.fall)
            crawl(sim, here, fighter, command);
        else
            walk(sim, here, fighter, command);
    }
    move_apart(sim, here, tick);
    for (auto& fighter : sim.fighters)
        if (fighter.in_play && !fighter.unseen) update_ground(sim, here, fighter);
}

}  // namespace qv_sim::game
