#include "qv_sim/game/hiding.hpp"

#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

FighterSet revealed_to(const Sim& sim, FighterId viewer) {
    FighterSet revealed = sim.fighters[viewer].held.found;
    for (const Mark& mark : sim.laid->marks)
        if (mark.kind == MarkKind::through_walls && mark.seers.has(viewer)) revealed |= mark.seen;
    for (const Sensed& sensed : sim.biomes->sensed)
        if (sensed.by == viewer) revealed.add(sensed.fighter);
    for (const Fighter& fighter : sim.fighters)
        if (are_enemies(sim, viewer, fighter.number) && has_effect(sim, fighter.number, EffectKind::revealed))
            revealed.add(fighter.number);
    revealed.remove(viewer);
    return revealed;
}

bool hidden_from(const Sim& sim, FighterId viewer, FighterId fighter) {
    return has_effect(sim, fighter, EffectKind::unseen) && are_enemies(sim, viewer, fighter);
}

std::optional<float> hidden_beyond(const Sim& sim, const Fighter& fighter) {
    if (!fighter.concealed) return std::nullopt;
    const auto& biomes = sim.config->biomes;
    return has_trait(sim, fighter, config::RaceTrait::GrassCover) ? biomes.forest.grass_sight_range
                                                                  : biomes.lagoon.dive_sight_range;
}

bool concealed_from(const Sim& sim, Vec3 eye, FighterId number) {
    const Fighter& fighter = sim.fighters[number];
    const auto range = hidden_beyond(sim, fighter);
    return range && distance(eye, middle(sim, fighter)) > *range;
}

// Races that have decoys of their own are not fooled.
bool sees_decoy(const Sim& sim, FighterId viewer, FighterId of) {
    return are_enemies(sim, viewer, of) && !has_trait(sim, sim.fighters[viewer], config::RaceTrait::SporeDecoy);
}

}  // namespace qv_sim::game
