#include "qv_game/camera/podium.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_game/camera/around.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

float table_share(float seconds) { return qv_show::smooth((seconds - winner_view_seconds) / 0.5f); }

std::optional<Eye> podium_eye(const Sim& sim, const TapeFrame& frame, float angle, float seconds) {
    constexpr float whole = 3.6f, least = 1.2f;  // metres away from him
    constexpr float worth = 0.6f;                // metres that the camera comes closer to see his face
    constexpr float high = 0.35f, chest = 1.15f;
    constexpr float pace = 0.05f, widest = 0.5f;  // radians a second, and in all
    if (!sim.results || !sim.results->winner) return {};
    const Body& winner = frame.fighters[*sim.results->winner];
    if (!winner.known) return {};
    const Vec3 middle = winner.feet + winner.up * chest, ahead = engine::normalized(winner.facing);
    const auto place = [&](float side, float far) {
        return middle +
               (engine::rotate(engine::about_axis(winner.up, side), ahead) * whole + winner.up * high) * (far / whole);
    };
    const NearbyArena around(sim, frame, winner.feet);
    const auto free = [&](float side) {
        const Vec3 end = place(side, whole);
        return whole * around.free_distance(middle, end) / distance(middle, end);
    };
    // As much from the front as the surroundings allow, and from closer by where there is little room.
    constexpr std::array sides{0.35f, -0.35f, 0.9f, -0.9f, 1.6f, -1.6f, 2.4f, -2.4f};
    std::array<float, sides.size()> room{};
    std::ranges::transform(sides, room.begin(), [&](float side) {
        const float way = std::copysign(widest, side);
        return std::min({free(side), free(side + way / 2), free(side + way)});
    });
    const float most = std::ranges::max(room);
    if (most < least) return {};
    const auto chosen = std::ranges::find_if(room, [&](float each) { return each >= most - worth; });
    const float side = sides[static_cast<std::size_t>(chosen - room.begin())], far = *chosen;
    const Vec3 eye = place(side + std::copysign(std::min(pace * seconds, widest), side), far);
    const Vec3 aside = engine::normalized(cross(winner.up, middle - eye));
    const Vec3 aim = middle + aside * (far / whole * 1.5f * table_share(seconds));
    return Eye{.place = engine::looking_at(eye, aim, winner.up), .angle = angle};
}

}  // namespace qv_game
