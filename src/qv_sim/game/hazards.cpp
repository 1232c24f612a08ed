#include "qv_sim/game/hazards.hpp"

#include <algorithm>

#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/game/abilities.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/garden.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/labyrinth.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/regeneration.hpp"
#include "qv_sim/game/tracks.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

void damage_over_time(Sim& sim, Fighter& fighter, SecondShare share, std::uint32_t hp_per_second, CauseKind cause) {
    const auto amount = per_tick(hp_per_second, fighter.per_second[static_cast<std::size_t>(share)]);
    if (amount > 0) sim.damage.push_back({.target = fighter.number, .amount = amount, .cause = by_nobody(cause)});
}

// Darkness hurts more after every blackout.
std::uint32_t darkness_damage(const Sim& sim) {
    const auto& steps = sim.config->flow.darkness_damage;
    if (sim.darkened == 0 || steps.empty() || !sim.mode->plan.darkness) return 0;
    return steps[std::min<std::size_t>(sim.darkened, steps.size()) - 1];
}

bool burns(const Sim& sim, const Fighter& fighter) {
    return has_biome_features(sim) && fighter.zone == config::ZoneKind::Lava && !is_at_home(sim, fighter) &&
           !has_trait(sim, fighter, config::RaceTrait::LavaProof);
}

void apply_hazards(Sim& sim, Fighter& fighter) {
    const auto& config = *sim.config;
    if (const auto dark = darkness_damage(sim); dark > 0 && !sim.lit.has(fighter.room))
        damage_over_time(sim, fighter, SecondShare::darkness, dark, CauseKind::darkness);
    if (mode::phase_at(sim.mode->plan, sim.tick) == MatchPhase::sudden_death)
        damage_over_time(sim, fighter, SecondShare::sudden_death, config.flow.sudden_death_damage,
                         CauseKind::sudden_death);
    if (burns(sim, fighter))
        damage_over_time(sim, fighter, SecondShare::race, config.biomes.forge.damage, CauseKind::lava);
    regenerate(sim, fighter);
}

}  // namespace

void run_hazards(Sim& sim, TickContext&) {
    if (has_biome_features(sim)) run_tracks(sim);
    tick_radiation(sim);
    if (has_biome_features(sim)) {
        sting_guests(sim);
        grab_runners(sim);
        ram_guests(sim);
        sense_enemies(sim);
    }
    for (auto& fighter : sim.fighters)
        if (fighter.is_standing()) apply_hazards(sim, fighter);
    tick_abilities(sim);
}

}  // namespace qv_sim::game
