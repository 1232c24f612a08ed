#include "qv_sim/game/ground.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/daze.hpp"
#include "qv_sim/game/quantum_field.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::RaceTrait;
using config::ZoneKind;

// --- Tall grass and long dives ---

struct Cover {
    ZoneKind zone{};
    Tick time = 0;    // how long it hides at a stretch
    Tick linger = 0;  // … and how much longer outside
    bool only_crouched = false;
};
std::optional<Cover> cover_of(const Sim& sim, const Fighter& fighter) {
    const auto& forest = sim.config->biomes.forest;
    const auto& lagoon = sim.config->biomes.lagoon;
    if (has_trait(sim, fighter, RaceTrait::GrassCover))
        return Cover{ZoneKind::Grass, forest.conceal_time, std::min<Tick>(forest.linger_time, forest.conceal_time)};
    if (has_trait(sim, fighter, RaceTrait::WaterWalker))
        return Cover{.zone = ZoneKind::Water, .time = lagoon.dive_time, .only_crouched = true};
    return std::nullopt;
}

void update_concealment(const Sim& sim, Fighter& fighter) {
    const auto cover = cover_of(sim, fighter);
    const bool is_inside = cover && fighter.zone == cover->zone;
    const bool gave_itself_away = fighter.exposed;
    fighter.exposed = gave_itself_away && is_inside;
    if (!cover) return;

    const bool in_cover = is_inside && is_at_home(sim, fighter) && (fighter.crouched || !cover->only_crouched);
    const bool lingers = !in_cover && fighter.concealed && cover->linger > 0;
    if (lingers && !is_inside) fighter.cover_spent = std::max(fighter.cover_spent, cover->time - cover->linger);

    fighter.concealed = (in_cover || lingers) && !gave_itself_away && fighter.cover_spent < cover->time;
    if (fighter.concealed)
        ++fighter.cover_spent;
    else if (!in_cover && (!is_inside || cover->only_crouched) && fighter.cover_spent > 0)
        --fighter.cover_spent;
}

// --- Lava, for those at home in it ---

void heat(Sim& sim, Fighter& fighter, bool bathes) {
    if (bathes) {
        if (!fighter.hot_until) sim.events.push_back(HeatChanged{fighter.number, true});
        fighter.hot_until = qv_base::add_ticks(sim.tick, sim.config->biomes.forge.heat_time);
    } else if (fighter.hot_until && !is_hot(sim, fighter)) {
        fighter.hot_until.reset();
        sim.events.push_back(HeatChanged{fighter.number, false});
    }
}

bool can_forge(const Sim& sim, const Fighter& fighter) {
    const auto* gun = fighter.gun(fighter.in_hand);
    if (!gun || !*gun) return false;
    const auto [loaded, reserve] = **gun;
    const auto magazine = std::uint64_t{firearm(sim, fighter.in_hand).magazine};
    return reserve < magazine * sim.config->biomes.forge.forge_magazines &&
           std::uint64_t{loaded} + reserve < max_rounds(sim, fighter.in_hand);
}

void forge(const Sim& sim, Fighter& fighter, bool bathes) {
    fighter.forging = bathes && can_forge(sim, fighter);
    fighter.forge_ticks = fighter.forging ? fighter.forge_ticks + 1 : 0;
    if (fighter.forge_ticks < sim.config->biomes.forge.forge_interval) return;
    fighter.forge_ticks = 0;
    ++(*fighter.gun(fighter.in_hand))->reserve;
}

void apply_ground_effects(Sim& sim, Fighter& fighter) {
    const bool at_home = is_at_home(sim, fighter);
    const bool bathes = fighter.zone == ZoneKind::Lava && at_home && has_trait(sim, fighter, RaceTrait::LavaProof);
    update_concealment(sim, fighter);
    heat(sim, fighter, bathes);
    forge(sim, fighter, bathes);
    if (fighter.zone == ZoneKind::Spores && !at_home)
        daze(sim, fighter.number, sim.config->biomes.mycelium.hallucination_duration);
}

}  // namespace

void tick_ground(Sim& sim, TickContext& tick) {
    if (!has_biome_features(sim)) return;
    for (auto& fighter : sim.fighters) {
        if (!fighter.is_standing() || !tick.acts(fighter.number)) continue;
        apply_ground_effects(sim, fighter);
        if (!tick.is_replica() && biome_of(sim, fighter.room) == Biome::QuantumField) jump_through_field(sim, fighter);
    }
}

void prepare_rooms(Sim& sim) {
    choose_cores(sim);
    build_quantum_field(sim);
}

bool has_biome_features(const Sim& sim) { return sim.config->biomes.biome_features; }

Biome biome_of(const Sim& sim, Room room) { return sim.arena->layouts[room].biome; }

bool is_host(const Sim& sim, const Fighter& fighter, Biome biome) {
    return sim.config->races.race(fighter.race).home_biome == biome;
}

bool is_at_home(const Sim& sim, const Fighter& fighter) { return is_host(sim, fighter, biome_of(sim, fighter.room)); }

bool has_trait(const Sim& sim, const Fighter& fighter, RaceTrait trait) {
    return sim.config->races.race(fighter.race).race_trait == trait;
}

const arena::Zone* zone_at(const Sim& sim, Room room, Vec3 point) { return zone_at(site(sim), room, point); }

const arena::Zone* zone_at(const arena::Site& site, Room room, Vec3 point) {
    const auto& zones = site.arena.layouts[room].zones;
    if (zones.empty()) return nullptr;
    const Vec3 place = arena::room_coords(site, room, point);
    const float side = site.arena.config.room_flat_size;
    if (!(place.x >= 0 && place.x <= side && place.y >= 0 && place.y <= side)) return nullptr;
    const auto zone = std::ranges::find_if(zones, [&](const arena::Zone& candidate) {
        return geom::contains(candidate.shape, {place.x, place.y});
    });
    return zone == zones.end() ? nullptr : &*zone;
}

bool is_hot(const Sim& sim, const Fighter& fighter) { return fighter.hot_until && sim.tick < *fighter.hot_until; }

bool is_hidden_by_dark(const Sim& sim, FighterId viewer, Vec3 eye, Vec3 point, float slack) {
    if (!has_biome_features(sim)) return false;
    const float range = sim.config->biomes.abode.sight_range;
    if (distance(eye, point) <= range + slack) return false;
    const auto here = site(sim);
    const auto is_dark = [&](Vec3 end) {
        const auto* zone = zone_at(sim, arena::room_under(here, end), end);
        return zone && zone->kind == ZoneKind::DarkWell;
    };
    const bool from_well = is_dark(eye);
    if (from_well && viewer != no_fighter && is_host(sim, sim.fighters[viewer], Biome::Abode)) return false;
    return from_well != is_dark(point);
}

}  // namespace qv_sim::game
