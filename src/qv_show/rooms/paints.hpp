#pragma once

#include "qv_show/rooms/views.hpp"

// The materials of the rooms.
namespace qv_show::rooms {

Material glowing(Vec3 light);
Material shade(float darkest);  // darkens what lies below it

void make_room_materials(RoomViews& views, PaintedGrounds& grounds, engine::asset::Library& library);
// Replaces the average colours of grounds by their textures once those are painted.
void apply_ground_textures(RoomViews& views, PaintedGrounds& grounds);

}  // namespace qv_show::rooms
