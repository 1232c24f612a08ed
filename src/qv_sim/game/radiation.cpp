#include "qv_sim/game/radiation.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;
using config::PropKind;

constexpr std::uint64_t room_domain = 16;

enum class Hardiness : std::uint8_t { none, proof, host };

Hardiness hardiness(const Sim& sim, const Fighter& fighter) {
    if (is_host(sim, fighter, Biome::Reactor)) return Hardiness::host;
    return sim.config->races.race(fighter.race).radiation_proof ? Hardiness::proof : Hardiness::none;
}

// The radiating core of a fighter's room, as seen from the fighter.
struct Core {
    float distance = 0;
    Vec3 point;
};
std::optional<Core> core_near(const Sim& sim, const arena::Site& site, const Fighter& fighter) {
    if (!has_biome_features(sim) || !fighter.is_standing()) return std::nullopt;
    const auto piece = sim.biomes->radiation.cores[fighter.room];
    if (!piece) return std::nullopt;
    const auto& solid = sim.arena->layouts[fighter.room].pieces[*piece].solid;
    const Vec3 feet = arena::room_coords(site, fighter.room, fighter.motion.position);
    return Core{std::max(geom::nearest(solid, feet).distance, 0.0f),
                arena::floor_point(site, fighter.room, {solid.center.x, solid.center.y})};
}

// --- The Geiger counters, which react with a delay ---

std::uint8_t level_at(const config::RadiationSource& reactor, const std::optional<Core>& core) {
    if (!core) return 0;
    const auto around = [&](const config::RadiationRing& ring) { return ring.range > core->distance; };
    return qv_base::saturate<std::uint8_t>(std::ranges::count_if(reactor.rings, around));
}

void notice_level(Sim& sim, FighterId fighter, std::uint8_t level) {
    auto& radiation = sim.biomes->radiation;
    std::uint8_t noticed = radiation.geiger[fighter];
    for (const auto& change : radiation.geiger_changes)
        if (change.fighter == fighter) noticed = change.level;
    if (level == noticed) return;
    radiation.geiger_changes.push_back(
        {qv_base::add_ticks(sim.tick, sim.config->biomes.reactor.geiger_delay), fighter, level});
}

void update_geiger_counters(Sim& sim) {
    auto& radiation = sim.biomes->radiation;
    auto& changes = radiation.geiger_changes;
    auto next = changes.begin();
    for (; next != changes.end() && next->at <= sim.tick; ++next) {
        if (radiation.geiger[next->fighter] == next->level) continue;
        radiation.geiger[next->fighter] = next->level;
        sim.events.push_back(RadiationChanged{next->fighter, next->level});
    }
    changes.erase(changes.begin(), next);
}

// --- Doses ---

std::uint32_t ring_damage(const config::RadiationSource& reactor, const std::optional<Core>& core) {
    if (!core) return 0;
    for (const auto& ring : reactor.rings)
        if (ring.range > core->distance) return ring.damage;
    return 0;
}

struct OutburstDose {
    const Outburst* strongest = nullptr;
    bool irradiates = false;
};
OutburstDose outburst_on(const Radiation& radiation, FighterId fighter) {
    OutburstDose dose;
    for (const auto& outburst : radiation.outbursts) {
        if (outburst.target != fighter) continue;
        dose.irradiates |= outburst.irradiates;
        if (!dose.strongest || outburst.hp_per_second > dose.strongest->hp_per_second) dose.strongest = &outburst;
    }
    return dose;
}

// What hurts a fighter most in this tick. Doses do not add up.
struct Dose {
    std::uint32_t hp_per_second = 0;
    Vec3 from;
    Cause cause = by_nobody(CauseKind::radiation);
};
void take_stronger(Dose& dose, const Dose& other) {
    if (other.hp_per_second > dose.hp_per_second) dose = other;
}

Vec3 place_of(const Sim& sim, std::optional<FighterId> source, const Fighter& target) {
    return source ? sim.fighters[*source].motion.position : target.motion.position;
}

void irradiate(Sim& sim, const Fighter& fighter, const std::optional<Core>& core) {
    const auto& reactor = sim.config->biomes.reactor;
    auto& exposure = sim.biomes->radiation.exposures[fighter.number];
    const auto hard = hardiness(sim, fighter);
    if (hard == Hardiness::host) return;

    Dose dose;
    const auto ring = ring_damage(reactor, core);
    const auto outburst = outburst_on(sim.biomes->radiation, fighter.number);
    if (hard == Hardiness::none) {
        if (core) take_stronger(dose, {.hp_per_second = ring, .from = core->point});
        if (exposure.left > 0)
            take_stronger(dose,
                          {.hp_per_second = reactor.after_damage, .from = place_of(sim, exposure.owner, fighter)});
    }
    if (const auto* strongest = outburst.strongest) {
        const Cause cause = strongest->source ? by_ultimate(*strongest->source) : by_nobody(CauseKind::radiation);
        take_stronger(dose, {strongest->hp_per_second, place_of(sim, strongest->source, fighter), cause});
    }

    const std::int32_t amount = dose.hp_per_second == 0 ? 0 : per_tick(dose.hp_per_second, exposure.remainder);
    if (amount > 0)
        sim.damage.push_back({.target = fighter.number, .amount = amount, .from = dose.from, .cause = dose.cause});

    if (ring > 0 || outburst.irradiates)
        exposure.left = std::max(exposure.left, std::min<Tick>(exposure.left + 1, reactor.max_exposure));
    else if (exposure.left > 0)
        --exposure.left;
    if (outburst.irradiates) exposure.owner = outburst.strongest->source;
    if (exposure.left == 0) exposure.owner.reset();
}

void charge_at_core(Sim& sim, const Fighter& fighter, const std::optional<Core>& core) {
    auto& exposure = sim.biomes->radiation.exposures[fighter.number];
    if (!core || exposure.charged || !(core->distance < sim.config->biomes.reactor.charge_range)) return;
    if (!is_host(sim, fighter, Biome::Reactor)) return;
    exposure.charged = true;
    sim.events.push_back(ShotCharged{fighter.number});
}

}  // namespace

void choose_cores(Sim& sim) {
    auto& cores = sim.biomes->radiation.cores;
    cores.assign(sim.arena->layouts.size(), std::nullopt);
    for (std::size_t room = 0; room < cores.size(); ++room) {
        const auto& layout = sim.arena->layouts[room];
        if (layout.biome != Biome::Reactor || layout.pieces.empty()) continue;
        std::vector<std::uint16_t> candidates;
        for (std::size_t i = 0; i < layout.pieces.size(); ++i) {
            const auto prop = layout.pieces[i].prop;
            if (prop == PropKind::ReactorLid || prop == PropKind::FuelAssembly)
                candidates.push_back(static_cast<std::uint16_t>(i));
        }
        if (candidates.empty()) candidates.push_back(0);
        cores[room] = rng::Stream::keyed(sim.seed, room_domain, room).pick(candidates);
    }
}

void tick_radiation(Sim& sim) {
    auto& outbursts = sim.biomes->radiation.outbursts;
    std::erase_if(outbursts, [&](const Outburst& outburst) { return outburst.end <= sim.tick; });
    const auto here = site(sim);
    for (const auto& fighter : sim.fighters) {
        const auto core = core_near(sim, here, fighter);
        notice_level(sim, fighter.number, level_at(sim.config->biomes.reactor, core));
        if (!fighter.is_standing()) continue;
        charge_at_core(sim, fighter, core);
        irradiate(sim, fighter, core);
    }
    update_geiger_counters(sim);
}

void apply_outburst(Sim& sim, const Outburst& outburst) {
    auto& outbursts = sim.biomes->radiation.outbursts;
    const auto from_same = [&](const Outburst& other) {
        return other.target == outburst.target && other.source == outburst.source;
    };
    const bool is_new = std::ranges::none_of(outbursts, from_same);
    const auto same = std::ranges::find_if(
        outbursts, [&](const Outburst& other) { return from_same(other) && other.irradiates == outburst.irradiates; });
    if (same == outbursts.end())
        outbursts.push_back(outburst);
    else
        *same = outburst;

    auto& target = sim.fighters[outburst.target];
    if (!is_new || hardiness(sim, target) != Hardiness::proof) return;
    const float share = sim.config->races.race(target.race).radiation_proof->stamina_outburst;
    const auto full = static_cast<float>(sim.numbers->stamina->full);
    gain_stamina(sim, target, qv_base::saturate<std::uint32_t>(qv_base::round_half_away(full * share)));
}

void move_charge_to_shot(Sim& sim, FighterId shooter, std::uint32_t shot) {
    auto& exposure = sim.biomes->radiation.exposures[shooter];
    if (!exposure.charged) return;
    exposure.charged = false;
    exposure.shot = shot;
    sim.events.push_back(ChargedShot{shooter, shot});
}

void irradiate_by_shot(Sim& sim, std::uint32_t shot, FighterId shooter, FighterId target) {
    auto& exposures = sim.biomes->radiation.exposures;
    auto& exposure = exposures[target];
    if (exposures[shooter].shot != shot || exposure.hit_by == shot || !are_enemies(sim, shooter, target)) return;
    if (sim.fighters[target].fall) return;
    const auto& reactor = sim.config->biomes.reactor;
    exposure.hit_by = shot;
    exposure.owner = shooter;
    exposure.left = std::min<Tick>(qv_base::add_ticks(exposure.left, reactor.shot_exposure), reactor.max_exposure);
    sim.events.push_back(Irradiated{target, shooter});
}

bool is_irradiated(const Sim& sim, FighterId number) {
    return sim.biomes->radiation.exposures[number].left > 0 && hardiness(sim, sim.fighters[number]) == Hardiness::none;
}

void clear_exposure(Sim& sim, FighterId fighter) {
    auto& exposure = sim.biomes->radiation.exposures[fighter];
    exposure.left = 0;
    exposure.owner.reset();
}

void end_doses(Sim& sim, FighterId fighter) {
    clear_exposure(sim, fighter);
    std::erase_if(sim.biomes->radiation.outbursts,
                  [&](const Outburst& outburst) { return outburst.target == fighter; });
}

}  // namespace qv_sim::game
