#pragma once

#include <cstdint>
#include <vector>

#include "engine/asset/image.hpp"
#include "engine/math.hpp"
#include "qv_show/rooms/zones/zone_look.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

// All patches of a kind in a room, merged into one without notches of dry ground where two of them meet.
class Shore {
  public:
    Shore(const qv_sim::arena::Arena& arena, qv_cube::Room room, qv_sim::config::ZoneKind kind);

    // Metres to the edge of its cap and of its rim: positive inside, negative outside.
    float metres_into_cap(engine::Vec2 at) const;
    float metres_into_rim(engine::Vec2 at) const;
    // From 0 at the outer edge of its rim to 1 at its cap.
    float soaked(engine::Vec2 at) const;

  private:
    void surround_things(const std::vector<qv_sim::arena::Piece>& pieces);
    void flood_islands();
    float wave(engine::Vec2 at) const;
    float depth(engine::Vec2 at) const;
    float to_border(engine::Vec2 at) const;
    float depth_in(const qv_sim::geom::Footprint& shape, engine::Vec2 at) const;

    std::vector<qv_sim::geom::Footprint> pools_;
    std::vector<qv_sim::geom::Disc> surrounded_things_;
    std::vector<engine::Vec2> flooded_islands_;
    const ZoneLook& look_;
    float side_;
    std::uint32_t seed_;
};

// The shaders of pools draw the exact shore, so the straight edges of the mesh lie this many metres beyond it.
inline constexpr float shore_margin = 0.1f;

// Metres to the shore of a room's water: positive inside, negative outside.
float metres_into_water(const qv_sim::arena::Arena& arena, qv_cube::Room room, engine::Vec2 at);

// A map of how deep inside its pools each point of a room's floor lies: black half a metre outside, white four inside.
engine::asset::Image shore_map(const qv_sim::arena::Arena& arena, qv_cube::Room room, qv_sim::config::ZoneKind kind);

}  // namespace qv_show::rooms
