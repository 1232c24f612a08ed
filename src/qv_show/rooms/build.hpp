#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

namespace qv_show::rooms {

// Spawns everything that belongs to a room, below a root of its own.
void build_room(const engine::ecs::View& view, const Scene& scene, RoomViews& views, Room room);

// Spawns only the things that `arena` has in the room, below `root`.
void build_things(const engine::ecs::View& view, const Scene& scene, RoomViews& views,
                  const std::shared_ptr<const Arena>& arena, Room room, Entity root);

}  // namespace qv_show::rooms
