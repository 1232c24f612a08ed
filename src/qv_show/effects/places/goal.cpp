#include "qv_show/effects/places/goal.hpp"

#include <cmath>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/mode/lessons.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

void add_goal(const Scene& scene, Glows& glows) {
    const auto& lessons = scene.sim.mode->lessons;
    if (!lessons || !lessons->goal) return;
    constexpr Vec3 gold{2.6f, 1.7f, 0.35f};
    const auto& goal = *lessons->goal;
    const Vec3 floor = floor_point(qv_sim::arena::Site{*scene.sim.arena, scene.frame.cube}, goal.room, goal.at);
    const Vec3 at = in_picture(scene.frame, floor);
    const Vec3 up = in_picture(scene.frame, floor, qv_sim::geom::up_at(scene.frame.shape, floor));
    const float seconds = scene.frame.seconds();
    for (const float size : {1.0f, 0.93f}) glows.ring(at + up * 0.06f, up, goal.radius * size, gold * 0.8f);
    glows.haze(at + up * 0.4f, 1.3f * goal.radius, gold * (0.16f + 0.04f * std::sin(2 * seconds)));
    // Above it, two arrowheads that face the eye point down, and a beam marks them from afar.
    const Vec3 way = scene.eye.place.translation - at, level = cross(up, way);
    const Vec3 side =
        length(level) > 0.01f ? engine::normalized(level) : engine::rotate(scene.eye.place.rotation, {1, 0, 0});
    const Vec3 tip = at + up * (2.3f + 0.15f * std::sin(3 * seconds));
    for (const float over : {0.0f, 0.35f})
        for (const float aside : {-0.4f, 0.4f})
            glows.bar(tip + up * over, tip + up * (over + 0.35f) + side * aside, 0.045f, gold * (1 - over));
    glows.spike(tip + up, tip + up * 9, 0.05f, gold * 0.5f);
}

}  // namespace qv_show::effects
