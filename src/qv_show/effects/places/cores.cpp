#include "qv_show/effects/places/cores.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

constexpr Vec3 ray_green{0.55f, 1.9f, 0.15f};

// A ring of light on the floor of a room, round a point of it. It bends with the floor, and ends at the walls.
void lay_ring(const Scene& scene, qv_sim::sim::Room room, engine::Vec2 middle, float radius, float light,
              Glows& glows) {
    constexpr float lift = 0.07f;
    const qv_sim::arena::Site site{*scene.sim.arena, scene.frame.cube};
    const auto on_floor = [&](engine::Vec2 at) {
        const Vec3 point = floor_point(site, room, at);
        return in_picture(scene.frame, point + qv_sim::geom::up_at(scene.frame.shape, point) * lift);
    };
    const float side = scene.frame.shape.room_size;
    if (radius <= std::min({middle.x, middle.y, side - middle.x, side - middle.y})) {
        const Vec3 centre = floor_point(site, room, middle);
        const Vec3 up = in_picture(scene.frame, centre, qv_sim::geom::up_at(scene.frame.shape, centre));
        return glows.hoop(on_floor(middle), up, radius, ray_green * light);
    }
    const auto& ridge = scene.sim.arena->frames[room].ridge;
    const auto ends = [&](bool bends) { return side + (bends ? 0.7f * scene.frame.shape.edge_radius : 0); };
    constexpr float faintest = 0.03f;  // fainter light is invisible
    if (light < faintest) return;
    const int steps = 20 + static_cast<int>(10 * radius);  // short enough that nobody sees corners
    std::optional<Vec3> last;
    for (int i = 0; i <= steps; ++i) {
        const float angle = 2 * engine::pi * static_cast<float>(i) / static_cast<float>(steps);
        const engine::Vec2 at = middle + engine::Vec2{std::cos(angle), std::sin(angle)} * radius;
        const bool inside = at.x > 0 && at.y > 0 && at.x < ends(ridge[0]) && at.y < ends(ridge[1]);
        const std::optional<Vec3> here = inside ? std::optional(on_floor(at)) : std::nullopt;
        if (here && last) glows.bar(*last, *here, 0.012f, ray_green * light);
        last = here;
    }
}

}  // namespace

void add_cores(const Scene& scene, Glows& glows) {
    constexpr float furthest = 32;  // metres to the eye
    const auto& cores = scene.sim.biomes->radiation.cores;
    const auto& rings = scene.sim.config->biomes.reactor.rings;
    if (rings.empty() || scene.eye.outside > 0.5f) return;
    const float seconds = scene.frame.seconds();
    for (std::size_t room = 0; room < cores.size(); ++room) {
        if (!cores[room]) continue;
        const auto& solid = scene.sim.arena->layouts[room].pieces[*cores[room]].solid;
        const Vec3 floor = floor_point(qv_sim::arena::Site{*scene.sim.arena, scene.frame.cube},
                                       static_cast<qv_sim::sim::Room>(room), {solid.center.x, solid.center.y});
        const Vec3 at = in_picture(scene.frame, floor);
        if (distance(at, scene.eye.place.translation) > furthest) continue;
        const Vec3 up = in_picture(scene.frame, floor, qv_sim::geom::up_at(scene.frame.shape, floor));
        const float edge = std::max(solid.half.x, solid.half.y), reach = rings.back().range, high = top(solid);
        for (int i = 0; i < 3; ++i) {
            const float way = 0.35f * seconds + static_cast<float>(i) / 3, share = way - std::floor(way);
            const float left = std::min(6 * share, 1.0f) * (1 - share) * (1 - share);
            lay_ring(scene, static_cast<qv_sim::sim::Room>(room), {solid.center.x, solid.center.y},
                     edge + reach * share, 0.9f * left, glows);
        }
        const float beat = 0.8f + 0.2f * std::sin(5 * seconds);
        // In front of the core, or its body would cut off the glow with a hard edge.
        const Vec3 middle = at + up * (high + 0.2f), to_eye = scene.eye.place.translation - middle;
        const float nearer = std::min(1.5f * edge / std::max(length(to_eye), 0.1f), 0.5f);
        glows.haze(middle + to_eye * nearer, (edge + 0.4f) * (1 - nearer), ray_green * (0.35f * beat));
        for (int i = 0; i < 10; ++i) {  // sparks fly up from it
            const float way = 0.7f * seconds + 0.37f * static_cast<float>(i), share = way - std::floor(way);
            const float angle = 2.4f * static_cast<float>(i) + std::floor(way);
            const Vec3 side = engine::normalized(cross(up, std::abs(up.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0}));
            const Vec3 out = (side * std::cos(angle) + cross(up, side) * std::sin(angle)) * (edge * 0.7f);
            const Vec3 spark = at + up * (high + 1.6f * share) + out;
            glows.spike(spark, spark - up * 0.2f, 0.025f, ray_green * (1.6f * (1 - share)));
        }
    }
}

}  // namespace qv_show::effects
