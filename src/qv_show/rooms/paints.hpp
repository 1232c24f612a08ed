#pragma once

#include "qv_show/rooms/views.hpp"
#include "qv_show/rooms/zones.hpp"

// What the rooms are painted with.
namespace qv_show::rooms {

Material glowing(Vec3 light);

void mix_paints(RoomViews& views, PaintedGrounds& grounds, engine::asset::Library& library);
// A ground that is painted takes the place of its average colour.
void hang_pictures(RoomViews& views, PaintedGrounds& grounds);

struct ZonePaint {
    Handle<Material> cap, rim, dressing;
    bool living = false;  // moves with the seconds of the match
};
ZonePaint zone_paint(const Arena& arena, Room room, ZoneKind kind, bool living);

}  // namespace qv_show::rooms
