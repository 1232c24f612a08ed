#include "qv_show/effects/powers/eraser.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/effects/glows/shapes.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

constexpr Vec3 rim = edge_light, fringe{0.3f, 0.24f, 1};

void show_ring(const Scene& scene, const EraserRing& ring, Glows& glows) {
    const auto& rules = scene.sim.config->fighter.eraser;
    const auto all = static_cast<float>(std::max<Tick>(rules.time.count, 2) - 1);
    const float since = std::max(scene.frame.now() - static_cast<float>(ring.start), 0.0f);
    const float grown = std::clamp(since / all, 0.0f, 1.0f);
    const Vec3 floor = floor_point(qv_sim::arena::Site{*scene.sim.arena, scene.frame.cube}, ring.room, ring.anchor);
    const Vec3 up = qv_sim::geom::up_at(scene.frame.shape, floor);
    const Vec3 at = in_picture(scene.frame, floor + up * ring.lift), above = in_picture(scene.frame, floor, up);
    const auto radius_at = [&](float share) {
        return rules.radius_start + (rules.radius_end - rules.radius_start) * share;
    };
    const float radius = radius_at(grown), steps = static_cast<float>(edge_steps - 1);
    glows.edge(at, above, grown, radius / std::max(radius_at(std::round(grown * steps) / steps), 0.1f));
    const float light = 1.2f - grown;
    glows.flares.push_back({at + above * 4.5f, {0.55f, 0.5f, 1}, 1.2e6f * light, radius + 6});
    // What it takes apart rises from its edge as motes.
    const Vec3 side = engine::normalized(cross(above, std::abs(above.x) < 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0}));
    const Vec3 ahead = cross(above, side);
    constexpr int motes = 36;
    for (int i = 0; i < motes; ++i) {
        const float angle = 2 * engine::pi * static_cast<float>(i) / motes;
        const float way = std::fmod(since / 24 + 0.618f * static_cast<float>(i), 1.0f);
        const Vec3 foot = at + (side * std::cos(angle) + ahead * std::sin(angle)) * (radius - 0.5f * way);
        glows.spark(foot + above * (0.1f + 0.9f * way), foot + above * (0.7f * way), 0.02f,
                    (rim + fringe) * (2.5f * light * (1 - way)));
    }
}

}  // namespace

void add_eraser(const Scene& scene, Glows& glows, Lasting& lasting) {
    for (const EraserRing& ring : scene.sim.laid->rings)
        lasting.keep(scene, glows, ring.owner, LastingState::eraser, [&] { show_ring(scene, ring, glows); });
}

}  // namespace qv_show::effects
