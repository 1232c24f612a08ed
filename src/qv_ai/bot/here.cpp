#include "qv_ai/bot/here.hpp"

#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/grid.hpp"

namespace qv_ai::bot {

using qv_sim::config::Weapon;

Here here_at(const qv_sim::sim::Perception& seen, const qv_sim::arena::Arena& arena,
             const qv_sim::config::Config& config, const profile::Profile& profile) {
    Here here{seen, {arena, seen.cube}, config, profile};
    if (const auto& turning = seen.turning)
        here.site.veils = qv_sim::map::veils_beside(seen.cube.size, turning->move.axis, turning->move.layer);
    return here;
}

Tick ticks(float seconds) { return qv_base::saturate<Tick>(qv_base::round_half_away(seconds * 60)); }

bool is_usable(const Here& here, Room room) { return here.seen.lit.has(room) && !here.seen.avoid.has(room); }

qv_sim::config::Biome biome_of(const Here& here, Room room) { return here.site.arena.layouts[room].biome; }

bool is_home(const Here& here, Room room) {
    return here.config.races.race(here.self().race).home_biome == biome_of(here, room);
}

Vec3 point_of(const Here& here, const Spot& spot) { return qv_sim::arena::floor_point(here.site, spot.room, spot.at); }

Vec2 floor_coords(const Here& here, Room room, Vec3 point) {
    const Vec3 place = qv_sim::arena::room_coords(here.site, room, point);
    return {place.x, place.y};
}

Spot spot_at(const Here& here, Vec3 point) {
    const Room room = qv_sim::arena::room_under(here.site, point);
    return {room, floor_coords(here, room, point)};
}

Spot nearest_free_spot(const Here& here, Spot spot) {
    spot.at = qv_sim::nav::nearest_free_point(*here.site.arena.grids[spot.room], spot.at);
    return spot;
}

Vec3 along_floor(Vec3 way, Vec3 up) { return qv_sim::geom::normalised(way - up * dot(way, up)).value_or(Vec3{}); }

float health_share(const Here& here) {
    const auto& self = here.self();
    return static_cast<float>(self.health) / static_cast<float>(std::max(self.full_health, 1));
}

float stamina_share(const Here& here) {
    const float full = here.config.fighter.stamina_full * qv_sim::config::stamina_per_point;
    return static_cast<float>(here.self().stamina) / full;
}

std::uint32_t loaded_of(const Here& here, Weapon weapon) {
    if (weapon == Weapon::Sword) return 0;
    const auto& gun = here.self().guns[static_cast<std::size_t>(weapon) - 1];
    return gun ? gun->loaded : 0;
}

std::uint32_t rounds_of(const Here& here, Weapon weapon) {
    if (weapon == Weapon::Sword) return 0;
    const auto& gun = here.self().guns[static_cast<std::size_t>(weapon) - 1];
    return gun ? gun->loaded + gun->reserve : 0;
}

std::uint32_t all_rounds(const Here& here) {
    std::uint32_t rounds = 0;
    for (const auto& gun : here.self().guns)
        if (gun) rounds += gun->loaded + gun->reserve;
    return rounds;
}

bool is_busy(const Here& here) {
    const auto& self = here.self();
    return self.reload_left > 0 || self.switch_left > 0 || self.hand != qv_sim::sim::HandState::weapon_up;
}

bool has_trait(const Here& here, qv_sim::config::RaceTrait trait) {
    return here.config.biomes.biome_features && here.config.races.race(here.self().race).race_trait == trait;
}

}  // namespace qv_ai::bot
