#include "qv_game/hud/tags.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_game/hud/condition.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

using namespace qv_sim::sim;
using qv_show::TagView;

Vec3 over(const Scene& scene, const Fighter& fighter) {
    const qv_show::Body& body = scene.frame.fighters[fighter.number];
    const bool low = fighter.crouched || fighter.fall;
    return body.feet + body.up * (qv_sim::game::body_height(scene.sim, low) + (fighter.fall ? 0.8f : 0.4f));
}

std::optional<Vec2> project_to_picture(const Eye& eye, float aspect, Vec3 point) {
    const Vec3 seen = engine::rotate(engine::inverse(eye.place.rotation), point - eye.place.translation);
    if (seen.z > -0.05f) return {};
    const float half = -seen.z * std::tan(eye.angle / 2);
    const Vec2 at{0.5f + seen.x / (2 * half * aspect), 0.5f - seen.y / (2 * half)};
    if (at.x < 0 || at.x > 1 || at.y < 0 || at.y > 1) return {};
    return at;
}

std::vector<TagView> tags_of(const Scene& scene, const Fades& fades, const Names& names, float aspect) {
    const Sim& sim = scene.sim;
    const Fighter& viewer = sim.fighters[scene.viewed];
    const bool outside = scene.eye.outside >= 0.5f;
    std::vector<TagView> tags;
    for (const Fighter& fighter : sim.fighters) {
        const bool own = fighter.number == scene.viewed;
        const bool team = own || (sim.team_size > 1 && fighter.team == viewer.team);
        if (!fighter.in_play || (outside && (!team || !scene.frame.fighters[fighter.number].known))) continue;
        const float shown = outside ? 1 : own ? 0 : fades.name(fighter.number, sim.tick);
        if (shown <= 0) continue;
        const auto at = project_to_picture(scene.eye, aspect, over(scene, fighter));
        if (!at) continue;
        const float health = bars_of(sim, fighter)[0].share;
        std::string name = names(fighter.number);
        if (!outside) {
            const float far = length(over(scene, fighter) - over(scene, viewer));
            name += fmt::format(" · {}", say("unit.m", std::lround(far)));
        }
        const Vec4 colour = !outside ? qv_show::race_colour(fighter.race)
                            : own    ? Vec4{0.3f, 1, 0.35f, 1}
                                     : Vec4{0.35f, 1, 0.8f, 1};
        tags.push_back({.at = *at,
                        .text = std::move(name),
                        .colour = qv_show::parts::faded(colour, shown),
                        .bar_colour = qv_show::parts::faded(fighter.fall ? bars_of(sim, fighter)[0].colour
                                                            : outside    ? colour
                                                                         : qv_show::parts::health_colour(health),
                                                            shown),
                        .bar = health,
                        .size = 16,
                        .plate = outside});
    }
    return tags;
}

}  // namespace qv_game
