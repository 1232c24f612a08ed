#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

namespace qv_show::rooms {

// Shows things that aren't there to a player whose fighter has breathed spores.
void show_mirages(const engine::ecs::View& view, const Scene& scene, RoomViews& views);

// A copy of the arena where this room holds nothing but copies of its tall things, one at each of `points`. Null if
// none of its things could hide a fighter.
std::shared_ptr<const Arena> arena_with_mirages(const Arena& arena, Room room,
                                                const std::vector<qv_sim::geom::Vec2>& points, std::uint64_t seed);

}  // namespace qv_show::rooms
