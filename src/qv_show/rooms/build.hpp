#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

namespace qv_show::rooms {

// Everything that belongs to a room, below a root of its own.
void build_room(const engine::ecs::View& view, const Scene& scene, RoomViews& views, Room room);

}  // namespace qv_show::rooms
