#include "qv_show/effects/cores.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

void add_cores(const Scene& scene, Glows& glows) {
    constexpr Vec3 ray_green{0.55f, 1.9f, 0.15f};
    constexpr float furthest = 32;  // metres to the eye
    const auto& cores = scene.sim.biomes->radiation.cores;
    const auto& rings = scene.sim.config->biomes.reactor.rings;
    if (rings.empty() || scene.eye.outside > 0.5f) return;
    const float seconds = (static_cast<float>(scene.frame.tick) - scene.frame.gap) / 60;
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
            glows.hoop(at + up * 0.07f, up, edge + reach * share, ray_green * (0.9f * left));
        }
        const float beat = 0.8f + 0.2f * std::sin(5 * seconds);
        glows.haze(at + up * (high + 0.2f), edge + 0.4f, ray_green * (0.35f * beat));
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
