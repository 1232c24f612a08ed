#pragma once

#include "qv_show/rooms/views.hpp"
#include "qv_show/rooms/zones/zones.hpp"

namespace qv_show::rooms {

// What the meshes of a zone are painted with. `living`: water, lava and grass move.
struct ZonePaint {
    Handle<Material> cap, rim, dressing;
    bool living = false;  // moves with the seconds of the match
};
// `coast`: of a living pool, as shore_of tells it.
ZonePaint zone_paint(const Arena& arena, Room room, ZoneKind kind, bool living,
                     const Handle<engine::asset::Image>& coast = {});

}  // namespace qv_show::rooms
