#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/biomes.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Outburst, end, target, hp_per_second, irradiates, source)
QV_RECORD(GeigerChange, at, fighter, level)
QV_RECORD(Exposure, left, owner, charged, shot, remainder, hit_by)
QV_RECORD(Radiation, cores, exposures, outbursts, geiger, geiger_changes)
QV_RECORD(GardenState, stung_at, room, grabs, ran_at, held_until, run_ticks)
QV_RECORD(TileRest, room, pair, ready_at)
QV_RECORD(Ghost, fighter, room, place, facing, crouched, style, end)
QV_RECORD(WormholeFoot, room, at, way_out)
QV_RECORD(Barrier, room, from, to)
QV_RECORD(QuantumField, tile_rests, ghosts, feet, barriers)
QV_RECORD(LabyrinthState, run, heading, rammed_in, knees_until)
QV_RECORD(Sensed, by, fighter)
QV_RECORD(Biomes, radiation, garden, quantum_field, labyrinth, sensed, left_out(decoys))
// clang-format on

}  // namespace qv_sim::sim
