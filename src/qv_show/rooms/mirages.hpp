#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

namespace qv_show::rooms {

// What is not there: who has breathed spores sees more things in the room than one can bump into.
void show_mirages(const engine::ecs::View& view, const Scene& scene, RoomViews& views);

// The arena with nothing in this room but copies of its things, one at each point of its floor. None if it has no thing
// that hides a man.
std::shared_ptr<const Arena> imagined(const Arena& arena, Room room, const std::vector<qv_sim::geom::Vec2>& points,
                                      std::uint64_t seed);

}  // namespace qv_show::rooms
