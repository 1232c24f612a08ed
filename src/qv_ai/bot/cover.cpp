#include "qv_ai/bot/cover.hpp"

#include <algorithm>

#include "qv_ai/bot/ground.hpp"
#include "qv_ai/bot/harm.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/grid.hpp"

namespace qv_ai::bot {

namespace {

constexpr float rings[] = {1.5f, 3, 4.5f, 6, 8};
constexpr int directions = 12;
constexpr int most_looked_at = 12;
constexpr Tick kept = 30, kept_longer = 120;  // ticks before it searches again; longer while the threat stands still
constexpr float too_near = 2.2f;              // metres; no spot to fire from is nearer to the target

Vec3 up_at(const Here& here, Vec3 point) { return qv_sim::geom::up_at(here.site.arena.shape, point); }

// For Humans tall grass is as good as a wall, if the enemy is far enough away.
bool is_hidden(const Here& here, const Spot& spot, Vec3 threat_eyes) {
    return has_trait(here, qv_sim::config::RaceTrait::GrassCover) && is_home(here, spot.room) &&
           cover_share(here) >= here.profile.grass_reserve && zone_of(here, spot) == ZoneKind::Grass &&
           distance(point_of(here, spot), threat_eyes) > here.config.biomes.forest.grass_sight_range + 3;
}

bool is_out_of_sight(const Here& here, const Spot& spot, Vec3 threat_eyes) {
    return is_hidden(here, spot, threat_eyes) || is_covered(here, spot, threat_eyes);
}

std::optional<Spot> search(const Here& here, Vec3 threat_eyes, float reach) {
    const Spot own = own_spot(here);
    const auto& grid = *here.site.arena.grids[own.room];
    if (!is_harmful(here, own) && is_out_of_sight(here, own, threat_eyes)) return own;

    const Vec2 threat = floor_coords(here, own.room, threat_eyes) - own.at;
    int looked_at = 0;
    for (std::size_t ring = 0; ring < std::size(rings) && rings[ring] <= reach; ++ring)
        for (int i = 0; i < directions; ++i) {
            const float turn = (static_cast<float>(i) + (ring % 2 == 1 ? 0.5f : 0.0f)) * (360.0f / directions);
            const auto [sin, cos] = qv_sim::geom::sin_cos_deg(turn);
            const Vec2 way{cos, sin};
            // No running far towards a gun to hide from it.
            if (ring > 0 && dot(way, threat) > 0.5f * length(threat)) continue;
            const Spot spot{own.room, own.at + way * rings[ring]};
            if (!qv_sim::nav::on_floor(grid, spot.at) || !qv_sim::nav::free_at(grid, spot.at)) continue;
            if (is_harmful(here, spot)) continue;
            if (is_out_of_sight(here, spot, threat_eyes)) return spot;
            if (++looked_at >= most_looked_at) return std::nullopt;
        }
    return std::nullopt;
}

}  // namespace

std::optional<Spot> find_cover(Mind& mind, const Here& here, Vec3 threat, float reach) {
    auto& found = mind.combat.cover;
    const Room room = here.self().room;
    if (found.at && found.room == room && found.reach == reach) {
        const Tick age = here.now() - *found.at;
        if (age < kept || (age < kept_longer && distance(threat, found.threat) < 1)) return found.spot;
    }
    const Vec3 eyes = threat + up_at(here, threat) * here.config.fighter.eye_height;
    // A bot on its way to a good place doesn't turn round for another one.
    const bool still_good = found.at && found.room == room && found.spot && found.reach == reach &&
                            length(found.spot->at - own_spot(here).at) <= reach &&
                            is_out_of_sight(here, *found.spot, eyes);
    found = {still_good ? found.spot : search(here, eyes, reach), threat, room, reach, here.now()};
    return found.spot;
}

bool is_covered(const Here& here, const Spot& spot, Vec3 threat_eyes) {
    const Vec3 feet = point_of(here, spot), up = up_at(here, feet);
    return !qv_sim::arena::line_clear(here.site, qv_sim::arena::For::Sight, threat_eyes, feet + up * 1.6f) &&
           !qv_sim::arena::line_clear(here.site, qv_sim::arena::For::Sight, threat_eyes, feet + up * 0.9f);
}

float line_margin(const Here& here, float distance) {
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(here.profile.aim_error);
    const float most = here.config.fighter.capsule_height / 2 - 0.4f;
    return std::max(std::min(distance * here.profile.lof_margin * sin / cos, most), 0.15f);
}

bool has_fire_line(const Here& here, const Spot& spot, const Track& target) {
    const Vec3 feet = point_of(here, spot), eyes = feet + up_at(here, feet) * here.config.fighter.eye_height;
    const auto& last = target.last();
    if (distance(feet, last.position) < too_near) return false;
    const Vec3 middle = last.position + last.up * (here.config.fighter.capsule_height / 2);
    const Vec3 lower = middle - last.up * line_margin(here, distance(eyes, middle));
    return qv_sim::arena::line_clear(here.site, qv_sim::arena::For::Sight, eyes, middle) &&
           qv_sim::arena::line_clear(here.site, qv_sim::arena::For::Sight, eyes, lower);
}

std::array<std::optional<Spot>, 2> peek_spots(const Here& here, const Spot& cover, const Track& target) {
    constexpr float steps[] = {0.8f, 1.2f, 1.6f};
    std::array<std::optional<Spot>, 2> out;
    const auto& grid = *here.site.arena.grids[cover.room];
    const Vec2 way = floor_coords(here, cover.room, target.last().position) - cover.at;
    const float size = length(way);
    if (!(size > 0)) return out;
    const Vec2 across{-way.y / size, way.x / size};
    for (std::size_t side = 0; side < out.size(); ++side)
        for (const float step : steps) {
            const Spot spot{cover.room, cover.at + across * (side == 0 ? step : -step)};
            if (!qv_sim::nav::on_floor(grid, spot.at) || !qv_sim::nav::line_free(grid, cover.at, spot.at)) break;
            if (!has_fire_line(here, spot, target)) continue;
            out[side] = spot;
            break;
        }
    return out;
}

}  // namespace qv_ai::bot
