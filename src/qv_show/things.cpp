#include "qv_show/things.hpp"

#include <array>

namespace qv_show {

namespace {

using qv_sim::config::PropKind;

constexpr ThingLook grey{{0.45f, 0.45f, 0.45f}};
constexpr ThingLook amber{{1, 0.82f, 0.3f}, 0.08f, 0, 1.5f};

// The things of the first six biomes and of all; those of the others are plain grey.
constexpr std::array<ThingLook, 47> looks{{
    {{0.42f, 0.4f, 0.37f}},                 // Boulder
    {{0.5f, 0.48f, 0.44f}},                 // Rock
    {{0.58f, 0.56f, 0.52f}},                // Slab
    {{0.52f, 0.38f, 0.24f}, 0.85f},         // Crate
    {{0.55f, 0.53f, 0.5f}},                 // Wall
    {{0.6f, 0.58f, 0.54f}, 0.85f},          // Pillar
    {{0.35f, 0.27f, 0.2f}, 0.95f},          // TreeTrunk
    {{0.4f, 0.29f, 0.19f}, 0.95f},          // FallenLog
    {{0.44f, 0.33f, 0.21f}, 0.95f},         // Stump
    {{0.6f, 0.59f, 0.56f}},                 // RuinWall
    {{0.65f, 0.64f, 0.6f}},                 // RuinColumn
    {{0.08f, 0.27f, 0.06f}, 1},             // Bush
    {{0.48f, 0.72f, 0.2f}, 1},              // Fern
    {{0.5f, 0.49f, 0.47f}},                 // Well
    {{0.94f, 0.4f, 0.44f}, 0.7f},           // Coral
    {{0.86f, 0.52f, 0.62f}, 0.8f},          // CoralFan
    {{0.43f, 0.54f, 0.55f}, 0.85f},         // ReefRock
    {{0.54f, 0.48f, 0.4f}},                 // Pier
    {{0.5f, 0.4f, 0.28f}, 0.95f},           // Palm
    {{0.42f, 0.56f, 0.26f}, 0.95f},         // Reed
    {{0.46f, 0.33f, 0.22f}, 0.85f},         // Boat
    {{0.18f, 0.17f, 0.19f}, 0.8f},          // BasaltColumn
    {{0.18f, 0.17f, 0.17f}, 0.5f, 0.5f},    // Furnace
    {{0.24f, 0.25f, 0.27f}, 0.35f, 0.8f},   // Anvil
    {{0.42f, 0.23f, 0.16f}, 0.95f},         // SlagHeap
    {{0.36f, 0.35f, 0.36f}, 0.45f, 0.6f},   // Pipe
    {{1, 0.4f, 0.08f}},                     // Ember
    {{0.34f, 0.31f, 0.3f}, 0.6f, 0.4f},     // MineCart
    amber,                                  // Crystal
    amber,                                  // CrystalCluster
    {{0.75f, 0.5f, 0.33f}},                 // Sandstone
    {{0.7f, 0.42f, 0.27f}},                 // Mesa
    {{0.72f, 0.38f, 0.22f}},                // Hoodoo
    amber,                                  // Shard
    {{0.7f, 0.64f, 0.54f}, 0.85f},          // MushroomStem
    {{0.7f, 0.78f, 0.3f}, 0.4f},            // SporeSac
    {{0.78f, 0.72f, 0.55f}},                // Puffball
    {{0.36f, 0.28f, 0.19f}, 0.95f},         // GiantRoot
    {{0.86f, 0.98f, 0.3f}, 0.9f, 0, 1.6f},  // GlowCap
    {{0.42f, 0.36f, 0.28f}, 0.95f},         // DeadTrunk
    {{0.56f, 0.56f, 0.55f}, 0.95f},         // CraterRim
    {{0.95f, 0.96f, 0.98f}, 0.25f, 0.1f},   // Dome
    {{0.46f, 0.48f, 0.54f}, 0.3f, 0.7f},    // Antenna
    {{0.64f, 0.66f, 0.68f}, 0.45f, 0.3f},   // Module
    {{0.42f, 0.41f, 0.42f}, 0.95f},         // MoonRock
    {{0.6f, 0.6f, 0.59f}, 0.95f},           // Dust
    {{0.72f, 0.72f, 0.7f}, 0.5f, 0.3f},     // Rover
}};
constexpr ThingLook emitter{{0.12f, 0.13f, 0.16f}, 0.35f, 0.85f};

constexpr ThingLook mirror{{1, 0.6f, 0.14f}, 0.08f, 0, 0.35f}, dull{{0.68f, 0.44f, 0.2f}, 0.6f};

}  // namespace

const ThingLook* gleam_of(PropKind thing, bool mirrors_shots) {
    if (mirrors_shots) return &mirror;
    const bool is_crystal = thing == PropKind::Crystal || thing == PropKind::CrystalCluster || thing == PropKind::Shard;
    return is_crystal ? &dull : nullptr;
}

const ThingLook& look_of(PropKind thing) {
    if (thing == PropKind::BarrierEmitter) return emitter;
    const auto number = static_cast<std::size_t>(thing);
    return number < looks.size() ? looks[number] : grey;
}

}  // namespace qv_show
