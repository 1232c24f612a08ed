#pragma once

#include "qv_show/rooms/views.hpp"
#include "qv_show/rooms/zones/zones.hpp"

namespace qv_show::rooms {

// The materials of a zone's meshes. `living`: water, lava and grass move.
struct ZoneMaterials {
    Handle<Material> cap, rim, dressing;
    bool living = false;  // animated by match time
};
// `coast`: the result of `shore_map`, for living pools.
ZoneMaterials zone_materials(const Arena& arena, Room room, ZoneKind kind, bool living,
                             const Handle<engine::asset::Image>& coast = {});

}  // namespace qv_show::rooms
