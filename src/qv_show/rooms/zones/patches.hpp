#pragma once

#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_show/rooms/zones/outlines.hpp"
#include "qv_show/rooms/zones/zone_look.hpp"
#include "qv_sim/map/room_frame.hpp"

namespace qv_show::rooms {

struct Patch {
    Outline outline;
    std::uint32_t seed = 0;
};

// All patches of one kind in a room, while their meshes are made.
struct Patches {
    const qv_sim::map::RoomFrame& frame;
    const ZoneLook& look;
    std::vector<Patch> all;

    engine::Vec3 point(engine::Vec2 at, float height) const;
    engine::Vec3 direction(engine::Vec3 in_room) const;
    engine::Vec3 up() const { return direction({0, 0, 1}); }

    // Where patches overlap, the match counts the earliest, so only that one is drawn.
    void lay(engine::asset::Mesh& mesh, std::size_t number, const Outline& outline, float height) const;
};

}  // namespace qv_show::rooms
