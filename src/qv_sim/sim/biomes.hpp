#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "qv_sim/sim/ids.hpp"

// What the biomes remember of their rooms and of the fighters in them. Lists "by fighter" and "by room" have an entry
// for each of them. Places are in room coordinates, so they move with their room.
namespace qv_sim::sim {

// --- Reactor ---

// Radiation from an ultimate, until `end`.
struct Outburst {
    Tick end = 0;
    FighterId target = no_fighter;
    std::uint32_t hp_per_second = 0;
    bool irradiates = false;
    std::optional<FighterId> source;

    friend constexpr bool operator==(const Outburst&, const Outburst&) = default;
};

struct GeigerChange {
    Tick at = 0;
    FighterId fighter = no_fighter;
    std::uint8_t level = 0;

    friend constexpr bool operator==(GeigerChange, GeigerChange) = default;
};

struct Exposure {
    Tick left = 0;                        // how long the after-effect lasts
    std::optional<FighterId> owner;       // whose shot or outburst it is
    bool charged = false;                 // the next shot irradiates
    std::optional<std::uint32_t> shot;    // the number of the charged shot while it flies
    std::uint32_t remainder = 0;          // of the damage per second, carried to the next tick
    std::optional<std::uint32_t> hit_by;  // the last charged shot that hit it; its other pellets add nothing

    friend constexpr bool operator==(const Exposure&, const Exposure&) = default;
};

struct Radiation {
    std::vector<std::optional<std::uint16_t>> cores;  // by room: the piece that radiates
    std::vector<Exposure> exposures;                  // by fighter
    std::vector<Outburst> outbursts;
    std::vector<std::uint8_t> geiger;          // by fighter: the level of its Geiger counter
    std::vector<GeigerChange> geiger_changes;  // in order of time

    friend bool operator==(const Radiation&, const Radiation&) = default;
};

// --- Garden ---

struct GardenState {
    std::optional<Tick> stung_at;
    std::optional<Room> room;  // the Garden that the counts below are for
    std::uint8_t grabs = 0;
    Tick ran_at = 0;  // the last tick in which it ran
    Tick held_until = 0;
    std::uint32_t run_ticks = 0;  // since the vines last tried

    friend constexpr bool operator==(const GardenState&, const GardenState&) = default;
};

// --- Quantum Field ---

struct TileRest {
    Room room = 0;
    std::uint8_t pair = 0;
    Tick ready_at = 0;

    friend constexpr bool operator==(TileRest, TileRest) = default;
};

// The image that a fighter leaves behind when it teleports.
struct Ghost {
    FighterId fighter = no_fighter;
    Room room = 0;
    Vec3 place;  // u, v, height
    Vec3 facing;
    bool crouched = false;
    std::uint8_t style = 0;
    Tick end = 0;

    friend constexpr bool operator==(const Ghost&, const Ghost&) = default;
};

// Feet 0 and 1, 2 and 3, … belong together; an odd last one leads nowhere.
struct WormholeFoot {
    Room room = 0;
    Vec2 at;
    Vec3 way_out;

    friend constexpr bool operator==(const WormholeFoot&, const WormholeFoot&) = default;
};

// An upright pane between two emitters. Guests' shots end at it.
struct Barrier {
    Room room = 0;
    Vec2 from, to;

    friend constexpr bool operator==(const Barrier&, const Barrier&) = default;
};

struct QuantumField {
    std::vector<TileRest> tile_rests;
    std::vector<Ghost> ghosts;
    std::vector<WormholeFoot> feet;
    std::vector<Barrier> barriers;

    friend bool operator==(const QuantumField&, const QuantumField&) = default;
};

// --- Labyrinth ---

struct LabyrinthState {
    Tick run = 0;  // how long it has run straight
    Vec3 heading;  // at the start of the run
    std::optional<Room> rammed_in;
    Tick knees_until = 0;

    friend constexpr bool operator==(const LabyrinthState&, const LabyrinthState&) = default;
};

struct Sensed {
    FighterId by = no_fighter;
    FighterId fighter = no_fighter;

    friend constexpr bool operator==(Sensed, Sensed) = default;
};

// --- Mycelium ---

// A false image that enemies see opposite its fighter. Recomputed in every tick.
struct Decoy {
    FighterId fighter = no_fighter;
    Room room = 0;
    Vec3 point;  // in world coordinates, like the next two
    Vec3 up;
    Vec3 facing;
};

struct Biomes {
    Radiation radiation;              // every match keeps it: an ultimate irradiates anywhere
    std::vector<GardenState> garden;  // by fighter
    QuantumField quantum_field;
    std::vector<LabyrinthState> labyrinth;  // by fighter
    std::vector<Sensed> sensed;             // of this tick
    std::vector<Decoy> decoys;              // of this tick
};

}  // namespace qv_sim::sim
