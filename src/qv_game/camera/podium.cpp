#include "qv_game/camera/podium.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/smooth.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

float table_share(float seconds) { return qv_show::smooth((seconds - result_glance) / 0.5f); }

std::optional<Eye> podium_eye(const Sim& sim, const TapeFrame& frame, float angle, float seconds) {
    constexpr float far = 3.6f, high = 0.35f, chest = 1.15f, ball = 0.2f;
    constexpr float pace = 0.05f, widest = 0.5f;  // radians a second, and in all
    if (!sim.results || !sim.results->winner || frame.turning) return {};
    const Body& winner = frame.fighters[*sim.results->winner];
    if (!winner.known) return {};
    const Vec3 middle = winner.feet + winner.up * chest, ahead = engine::normalized(winner.facing);
    const auto place = [&](float side) {
        return middle + engine::rotate(engine::about_axis(winner.up, side), ahead) * far + winner.up * high;
    };
    // As nearly from the front as what stands around leaves room for.
    for (const float side : {0.35f, -0.35f, 0.9f, -0.9f, 1.6f, -1.6f, 2.4f, -2.4f}) {
        const float end = side + std::copysign(widest, side);
        const qv_sim::arena::Site site{*sim.arena, frame.cube};
        if (sweep_sphere(site, middle, place(side), ball) || sweep_sphere(site, middle, place(end), ball)) continue;
        const float now = side + std::copysign(std::min(pace * seconds, widest), side);
        const Vec3 eye = place(now), aside = engine::normalized(cross(winner.up, middle - eye));
        const Vec3 aim = middle + aside * (1.5f * table_share(seconds));
        return Eye{.place = engine::looking_at(eye, aim, winner.up), .angle = angle};
    }
    return {};
}

}  // namespace qv_game
