#include "qv_show/fighters/body/blows.hpp"

#include <algorithm>
#include <optional>

#include "qv_show/happened.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

constexpr float min_lean = 0.13f, by_harm = 6e-5f, max_lean = 0.42f;  // radians; `by_harm`: for a hundredth of an HP
constexpr float rise_ticks = 2, lean_ticks = 22;                      // ticks

}  // namespace

void record_blows(const Scene& scene, Blows& blows) {
    blows.all.resize(scene.sim.fighters.size());
    std::optional<Vec3> blast;
    for (const TimedEvent& happened : scene.events) {
        if (const auto* burst = std::get_if<GrenadeExploded>(&happened.event))
            blast = in_picture(scene.frame, burst->point);
        const auto* harm = std::get_if<Damaged>(&happened.event);
        if (harm == nullptr || !is_blow(*harm) || !harm->cause.by_fighter()) continue;
        const auto& bodies = scene.frame.fighters;
        const bool torn = harm->cause.kind == qv_sim::sim::CauseKind::grenade && blast;
        const Vec3 way = bodies[harm->fighter].feet - (torn ? *blast : bodies[harm->cause.fighter].feet);
        if (length(way) < 0.01f) continue;
        blows.all[harm->fighter] = {happened.tick, engine::normalized(way),
                                    std::min(min_lean + by_harm * static_cast<float>(harm->amount), max_lean)};
    }
}

Lean lean_of(const Blow& blow, const Body& body, float now) {
    const float since = now - static_cast<float>(blow.at);
    if (blow.lean == 0 || since < 0 || since >= lean_ticks) return {};
    const float left = 1 - since / lean_ticks, share = std::min((since + 1) / rise_ticks, 1.0f) * left * left;
    const Vec3 right = engine::normalized(cross(body.facing, body.up));
    return {dot(blow.way, cross(body.up, right)) * blow.lean * share, dot(blow.way, right) * blow.lean * share};
}

}  // namespace qv_show::fighters
