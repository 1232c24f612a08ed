#include "qv_show/effects/places/scars.hpp"

#include <algorithm>
#include <vector>

#include "qv_show/happened.hpp"
#include "qv_show/underfoot.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::ecs::View;
using qv_sim::arena::Site;
using qv_sim::config::ZoneKind;

constexpr Tick lifetime = 600, fade_time = 120, glow_time = 45;
constexpr std::size_t most = 160;
constexpr Vec3 hot{5, 1.6f, 0.3f};

struct Scar {
    Room room = 0;
    Vec3 at, normal;  // in the room
    float radius = 0;
    Tick made = 0;
};
struct Scars {
    std::vector<Scar> all;
};

bool is_marked(StruckKind kind) {
    return kind == StruckKind::floor || kind == StruckKind::seam_wall || kind == StruckKind::fence ||
           kind == StruckKind::piece;
}

void leave(const Scene& scene, Scars& scars, Vec3 from, Vec3 point, float radius, Tick tick) {
    constexpr float before = 0.3f;  // metres in front of the point, where the search for the surface begins
    const Site site{*scene.sim.arena, scene.sim.cube};
    const Vec3 way = engine::normalized(point - from);
    const auto hit = cast_ray(site, qv_sim::arena::For::Shot, point - way * before, way, 2 * before);
    if (!hit) return;
    const auto ground = ground_at(scene, point);
    if (hit->obstacle == qv_sim::arena::Obstacle::Floor && (ground == ZoneKind::Water || ground == ZoneKind::Lava))
        return;
    const Room room = room_under(site, point);
    const Vec3 on = point + way * (hit->distance - before) + hit->normal * 0.012f;
    if (scars.all.size() == most) scars.all.erase(scars.all.begin());
    scars.all.push_back({room, room_coords(site, room, on), room_direction(site, room, hit->normal), radius, tick});
}

void add_scar(const Scene& scene, Scars& scars, const TimedEvent& happened) {
    if (const auto* end = std::get_if<BulletEnd>(&happened.event); end && is_marked(end->struck.kind)) {
        const Body& shooter = scene.frame.fighters[end->fighter];
        leave(scene, scars, shooter.feet + shooter.up * 1.5f, end->point, 0.09f, happened.tick);
    }
    if (const auto* ray = std::get_if<Beam>(&happened.event); ray && is_marked(ray->end.kind))
        leave(scene, scars, ray->bounced != 0 ? ray->corner : ray->from, ray->to, 0.2f, happened.tick);
}

}  // namespace

void add_scars(const View& view, const Scene& scene, Glows& glows) {
    if (!scene.quality.full_effects) return;
    auto found = view.write<Scars>(scene.root);
    Scars first;
    Scars& scars = found ? found->unmarked() : first;
    for (const TimedEvent& happened : scene.events)
        if (happened.tick + lifetime > scene.frame.tick) add_scar(scene, scars, happened);
    std::erase_if(scars.all, [&](const Scar& scar) { return scar.made + lifetime <= scene.frame.tick; });

    const Site site{*scene.sim.arena, scene.frame.cube};
    for (const Scar& scar : scars.all) {
        const Vec3 floor = qv_sim::arena::floor_point(site, scar.room, {scar.at.x, scar.at.y});
        const Vec3 point = floor + qv_sim::geom::up_at(scene.frame.shape, floor) * scar.at.z;
        const Vec3 at = in_picture(scene.frame, point);
        const Vec3 normal = in_picture(scene.frame, point, world_direction(site, scar.room, scar.normal));
        const auto age = static_cast<float>(scene.frame.tick - std::min(scar.made, scene.frame.tick));
        glows.scar(at, normal, scar.radius, std::min((static_cast<float>(lifetime) - age) / fade_time, 1.0f));
        if (age < glow_time) glows.haze(at, scar.radius, hot * (1 - age / glow_time));
    }
    if (!found) view.put(scene.root, std::move(first));
}

}  // namespace qv_show::effects
