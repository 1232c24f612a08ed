#include "qv_sim/game/places.hpp"

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

bool has_decoy(const Sim& sim, const Fighter& fighter) {
    return fighter.is_alive() && !fighter.unseen && biome_of(sim, fighter.room) == config::Biome::Mycelium &&
           is_at_home(sim, fighter) && has_trait(sim, fighter, config::RaceTrait::SporeDecoy) &&
           !has_effect(sim, fighter.number, EffectKind::unseen);
}

// A decoy stands and faces as its fighter would after half a turn around the middle of the room.
void put_decoy(Sim& sim, const arena::Site& here, const Fighter& fighter) {
    const Vec3 place = arena::room_coords(here, fighter.room, fighter.motion.position);
    const float size = sim.arena->shape.room_size;
    if (!(place.x >= 0 && place.x <= size && place.y >= 0 && place.y <= size)) return;
    const Vec3 point = arena::floor_point(here, fighter.room, {size - place.x, size - place.y});
    if (!arena::can_stand(here, point, body(sim, fighter))) return;
    const Vec3 up = geom::up_at(sim.arena->shape, point);
    const Vec3 facing = up * (2 * dot(fighter.motion.facing, up)) - fighter.motion.facing;
    sim.biomes->decoys.push_back({fighter.number, fighter.room, point, up, facing});
}

}  // namespace

void update_places(Sim& sim, TickContext&) {
    auto& biomes = *sim.biomes;
    std::erase_if(biomes.quantum_field.ghosts, [&](const Ghost& ghost) { return ghost.end <= sim.tick; });
    biomes.decoys.clear();
    if (!has_biome_features(sim)) return;
    const auto here = site(sim);
    for (const auto& fighter : sim.fighters)
        if (has_decoy(sim, fighter)) put_decoy(sim, here, fighter);
}

}  // namespace qv_sim::game
