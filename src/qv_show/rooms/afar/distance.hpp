#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

// From outside, each room is a sketch of a few triangles, so the whole Cube costs no more than a few rooms.
namespace qv_show::rooms {

// Whether the eye is too far away to tell the sketch from the room itself.
bool is_afar(const Scene& scene, const RoomViews& views, Room room);

void sketch_room(const engine::ecs::View& view, RoomViews& views, Room room);

// Shows each room either as a sketch or in full.
void choose_room_detail(const engine::ecs::View& view, const Scene& scene, RoomViews& views);

}  // namespace qv_show::rooms
