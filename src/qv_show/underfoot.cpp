#include "qv_show/underfoot.hpp"

#include "qv_show/rooms/zones/shores.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {

using qv_sim::arena::Site;
using qv_sim::config::ZoneKind;

std::optional<ZoneKind> ground_at(const Scene& scene, Vec3 point) {
    const Site site{*scene.sim.arena, scene.frame.cube};
    const auto* zone = qv_sim::game::zone_at(site, room_under(site, point), point);
    if (zone == nullptr || (zone->kind == ZoneKind::Water && metres_into_water(scene, point) <= 0)) return {};
    return zone->kind;
}

float metres_into_water(const Scene& scene, Vec3 point) {
    const Site site{*scene.sim.arena, scene.frame.cube};
    const Room room = room_under(site, point);
    const Vec3 at = room_coords(site, room, point);
    return rooms::metres_into_water(site.arena, room, {at.x, at.y});
}

}  // namespace qv_show
