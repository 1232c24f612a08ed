#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

namespace qv_show::rooms {

// How brightly each room is lit, and what a dark one looks like.
void update_room_light(const engine::ecs::View& view, const Scene& scene, RoomViews& views);
// The lamps around the eye cast shadows.
void cast_shadows(const engine::ecs::View& view, const Scene& scene, RoomViews& views);

}  // namespace qv_show::rooms
