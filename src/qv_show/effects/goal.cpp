#include "qv_show/effects/goal.hpp"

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
    const float seconds = (static_cast<float>(scene.frame.tick) - scene.frame.gap) / 60;
    for (const float size : {1.0f, 0.93f}) glows.ring(at + up * 0.06f, up, goal.radius * size, gold * 0.8f);
    for (int i = 0; i < 3; ++i) {  // rings that rise
        const float way = 0.5f * seconds + static_cast<float>(i) / 3, share = way - std::floor(way);
        glows.hoop(at + up * (2.2f * share), up, goal.radius, gold * (1 - share));
    }
    glows.spike(at, at + up * 9, 0.12f, gold * 0.5f);
    // An arrow over it points down.
    const Vec3 tip = at + up * (2.4f + 0.2f * std::sin(3 * seconds));
    glows.spike(tip + up * 0.9f, tip, 0.32f, gold * 1.4f);
    glows.haze(at + up * 0.6f, 0.8f * goal.radius, gold * 0.12f);
}

}  // namespace qv_show::effects
