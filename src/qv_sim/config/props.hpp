#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/count.hpp"
#include "qv_base/fields.hpp"

// What stands in a room and what its floor does.
namespace qv_sim::config {

// What an obstacle or a decoration looks like. The numbers are part of saved rooms: a new prop goes to the end.
// clang-format off
#define QV_PROP_KINDS(X)                                                                                              \
    /* every biome */                                                                                                 \
    X(Boulder) X(Rock) X(Slab) X(Crate) X(Wall) X(Pillar)                                                             \
    /* Forest */                                                                                                      \
    X(TreeTrunk) X(FallenLog) X(Stump) X(RuinWall) X(RuinColumn) X(Bush) X(Fern) X(Well)                              \
    /* Lagoon */                                                                                                      \
    X(Coral) X(CoralFan) X(ReefRock) X(Pier) X(Palm) X(Reed) X(Boat)                                                  \
    /* Forge */                                                                                                       \
    X(BasaltColumn) X(Furnace) X(Anvil) X(SlagHeap) X(Pipe) X(Ember) X(MineCart)                                      \
    /* Crystal Canyon */                                                                                              \
    X(Crystal) X(CrystalCluster) X(Sandstone) X(Mesa) X(Hoodoo) X(Shard)                                              \
    /* Mycelium */                                                                                                    \
    X(MushroomStem) X(SporeSac) X(Puffball) X(GiantRoot) X(GlowCap) X(DeadTrunk)                                      \
    /* Regolith */                                                                                                    \
    X(CraterRim) X(Dome) X(Antenna) X(Module) X(MoonRock) X(Dust) X(Rover)                                            \
    /* Garden */                                                                                                      \
    X(GiantBud) X(FlowerStalk) X(NectarJar) X(FlyTrap) X(ThornHedge) X(PodHouse) X(CatStatuette) X(FallenPetals)      \
    /* Quantum Field */                                                                                               \
    X(FloatingMonolith) X(QuantumColumn) X(ShiftedArch) X(SlitWall) X(AtomModel) X(SplitCube) X(PhaseCover)           \
    X(PointCloud)                                                                                                     \
    /* Server Room */                                                                                                 \
    X(ServerRack) X(Capacitor) X(GiantChip) X(FanCooler) X(Radiator) X(SolarArray) X(SolarTree) X(WireCocoon)         \
    /* Reactor */                                                                                                     \
    X(FuelAssembly) X(RodFragment) X(ControlConsole) X(ReactorLid) X(CoolantPump) X(PipeRun) X(Barrel) X(LeadScreen)  \
    /* Abode */                                                                                                       \
    X(DarkPylon) X(AbodeObelisk) X(StarBanner) X(ColdLightBowl) X(HoodedStatue) X(StarAltar) X(NightOrb)              \
    X(StarShards)                                                                                                     \
    /* Labyrinth */                                                                                                   \
    X(MazeWall) X(MazeArch) X(MazeBrazier) X(MazeColumn) X(MazeAltar) X(MazeLabrys) X(MazeThread) X(MazeSkull)        \
    /* Quantum Field: the ends of its barriers */                                                                     \
    X(BarrierEmitter)
// clang-format on

#define QV_PROP_ENUMERATOR(name) name,
enum class PropKind : std::uint8_t { QV_PROP_KINDS(QV_PROP_ENUMERATOR) };
#undef QV_PROP_ENUMERATOR

#define QV_PROP_NAME(name) #name,
QV_NAMES(PropKind, QV_PROP_KINDS(QV_PROP_NAME))
#undef QV_PROP_NAME
inline constexpr std::size_t prop_kind_count = qv_base::count_of<PropKind>();

// A part of the floor that acts on those who stand in it. Each biome has at most one kind of its own.
enum class ZoneKind : std::uint8_t { Grass, Water, Lava, Spores, Track, DarkWell, Tile, Clearing };
QV_NAMES(ZoneKind, "Grass", "Water", "Lava", "Spores", "Track", "DarkWell", "Tile", "Clearing")
inline constexpr std::size_t zone_kind_count = qv_base::count_of<ZoneKind>();

}  // namespace qv_sim::config
