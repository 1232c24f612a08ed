#pragma once

#include <optional>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. What the floor, the cover and the race of every fighter do to it.
void tick_ground(Sim& sim, TickContext& tick);

// Chooses the radiating cores, wormholes and barriers of a new match, once its rooms are made.
void prepare_rooms(Sim& sim);

// Whether the features of biomes and races are on; and the biome of a room.
bool has_biome_features(const Sim& sim);
config::Biome biome_of(const Sim& sim, Room room);

// The hosts of a biome are the fighters whose race is at home in it; all others are its guests.
bool is_host(const Sim& sim, const Fighter& fighter, config::Biome biome);
bool is_at_home(const Sim& sim, const Fighter& fighter);  // its room has its race's biome
bool has_trait(const Sim& sim, const Fighter& fighter, config::RaceTrait trait);

// The first zone of a room that lies below a point, however high the point is.
const arena::Zone* zone_at(const arena::Site& site, Room room, Vec3 point);
const arena::Zone* zone_at(const Sim& sim, Room room, Vec3 point);

// A hot fighter's bullets, blows and grenades hurt more.
bool is_hot(const Sim& sim, const Fighter& fighter);

// Whether the darkness of a well hides a point from a fighter's eye, even if they were `slack` metres closer.
bool is_hidden_by_dark(const Sim& sim, FighterId viewer, Vec3 eye, Vec3 point, float slack = 0);

}  // namespace qv_sim::game
