#pragma once

#include "qv_show/rooms/views.hpp"

// What the rooms are painted with.
namespace qv_show::rooms {

Material glowing(Vec3 light);
Material shade(float darkest);  // darkens what lies below it

void mix_paints(RoomViews& views, PaintedGrounds& grounds, engine::asset::Library& library);
// A ground that is painted takes the place of its average colour.
void hang_pictures(RoomViews& views, PaintedGrounds& grounds);

}  // namespace qv_show::rooms
