#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/table.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

// How a kind of zone is drawn. Lengths in metres.
struct ZoneLook {
    enum class Dressing : std::uint8_t { none, blades, mist, litter, lines, foam, crust } dressing{};
    float inset = 0, lift = 0.006f, rim = 0;
    float soaked = 0;           // how far the rim reaches beyond the patch
    float round = 0;            // radius of a rectangle's corners
    float density = 0;          // of blades, litter, foam or mist, per square metre
    float least = 0, most = 0;  // height of blades, size of the others
    bool is_well = false;
};
inline constexpr qv_base::Table<qv_sim::config::ZoneKind, ZoneLook> zone_looks{{
    {.dressing = ZoneLook::Dressing::blades, .density = 36, .least = 0.9f, .most = 1.3f},
    {.dressing = ZoneLook::Dressing::foam,
     .inset = 0.15f,
     .rim = 0.3f,
     .soaked = 0.35f,
     .round = 1,
     .density = 0.8f,
     .least = 0.2f,
     .most = 0.6f},                                                                        // Water
    {.dressing = ZoneLook::Dressing::crust, .inset = 0.15f, .rim = 0.3f, .round = 0.5f},   // Lava
    {.dressing = ZoneLook::Dressing::mist, .density = 2.5f, .least = 0.8f, .most = 1.2f},  // Spores
    {.dressing = ZoneLook::Dressing::lines},                                               // Track
    {.inset = 0.15f, .rim = 0.3f, .soaked = 0.4f, .round = 1.6f, .is_well = true},         // DarkWell
    {},                                                                                    // Tile
    {.dressing = ZoneLook::Dressing::litter,
     .rim = 0.5f,
     .soaked = 0.35f,
     .round = 1,
     .density = 6,
     .least = 0.03f,
     .most = 0.09f},  // Clearing
}};
constexpr const ZoneLook& zone_look(qv_sim::config::ZoneKind kind) { return zone_looks[kind]; }

}  // namespace qv_show::rooms
