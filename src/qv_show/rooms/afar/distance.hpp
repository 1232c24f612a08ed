#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

// From outside, rooms are seen in a form of a few triangles: the whole Cube is drawn for the price of a few rooms.
namespace qv_show::rooms {

// Whether nobody could tell that form from the room itself.
bool is_afar(const Scene& scene, const RoomViews& views, Room room);

void sketch_room(const engine::ecs::View& view, RoomViews& views, Room room);

// Shows each room in one of its two forms.
void choose_forms(const engine::ecs::View& view, const Scene& scene, RoomViews& views);

}  // namespace qv_show::rooms
