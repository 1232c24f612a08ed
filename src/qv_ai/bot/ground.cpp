#include "qv_ai/bot/ground.hpp"

#include <algorithm>
#include <cmath>

#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/nav/grid.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::config::Biome;
using qv_sim::config::RaceTrait;
constexpr float point_blank = 8;
constexpr float behind_sight = 2;  // metres beyond the distance at which enemies see into cover

// Whether the cell and all eight around it belong to the zone, so that one step doesn't lead out of it.
bool is_inside(const qv_sim::nav::Grid& grid, int column, int row, std::uint8_t zone) {
    for (int r = row - 1; r <= row + 1; ++r)
        for (int c = column - 1; c <= column + 1; ++c) {
            if (r < 0 || c < 0 || r >= grid.side || c >= grid.side) return false;
            const auto& cell = grid.at(c, r);
            if (!cell.free || cell.zone != zone) return false;
        }
    return true;
}

// The nearest place in a room well inside a zone of this kind that `accept` agrees to.
struct GroundSearch {
    Spot from;
    ZoneKind kind{};
    float reach = 0;
};
template <class Accept>
std::optional<Spot> nearest_ground(const Here& here, const GroundSearch& search, const Accept& accept) {
    const auto& grid = *here.site.arena.grids[search.from.room];
    const auto zone = static_cast<std::uint8_t>(static_cast<int>(search.kind) + 1);
    const auto cells = [&](float metres) {
        return std::clamp(static_cast<int>(std::floor(metres / qv_sim::nav::cell_size)), 0, grid.side - 1);
    };
    const float reach = std::min(search.reach, 100.0f);
    const Vec2 from = search.from.at;
    float best = reach * reach;
    std::optional<Spot> found;
    for (int row = cells(from.y - reach); row <= cells(from.y + reach); ++row)
        for (int column = cells(from.x - reach); column <= cells(from.x + reach); ++column) {
            const Spot spot{search.from.room, qv_sim::nav::cell_center(column, row)};
            const Vec2 way = spot.at - from;
            if (dot(way, way) >= best || !is_inside(grid, column, row, zone) || !accept(spot)) continue;
            best = dot(way, way);
            found = spot;
        }
    return found;
}

float cover_time(const Here& here) {
    const auto& biomes = here.config.biomes;
    return static_cast<float>(has_trait(here, RaceTrait::GrassCover) ? biomes.forest.conceal_time.count
                                                                     : biomes.lagoon.dive_time.count);
}

bool in_own(const Here& here, Biome biome, RaceTrait trait) {
    return has_trait(here, trait) && biome_of(here, here.self().room) == biome;
}

// The zone of this kind that the bot stands in.
const qv_sim::arena::Zone* patch_under(const Here& here, ZoneKind kind) {
    const Spot own = own_spot(here);
    const auto& zones = here.site.arena.layouts[own.room].zones;
    const auto found = std::ranges::find_if(zones, [&](const qv_sim::arena::Zone& zone) {
        return zone.kind == kind && qv_sim::geom::contains(zone.shape, own.at);
    });
    return found == zones.end() ? nullptr : &*found;
}

// A place out of sight of every known enemy, and not towards the threat. A bot found in one patch needs another.
std::optional<Spot> hidden_spot_from(const Mind& mind, const Here& here, Vec3 threat, const GroundSearch& search,
                                     float sight) {
    const Vec3 towards = direction_to(here, threat);
    const auto* found_in = here.self().concealed ? patch_under(here, search.kind) : nullptr;
    return nearest_ground(here, search, [&](const Spot& spot) {
        if (found_in && qv_sim::geom::contains(found_in->shape, spot.at)) return false;
        const Vec3 point = point_of(here, spot);
        return enemy_distance(mind.memory, here, point) > sight + behind_sight &&
               distance(threat, point) > sight + behind_sight && dot(direction_to(here, point), towards) < 0.3f;
    });
}

// ---- In a firefight ----

std::optional<Tactic> hop_to_grass(const Mind& mind, const Here& here, const Duel& duel) {
    const auto& profile = here.profile;
    if (!(profile.grass_hop > 0) || !here.self().exposed || cover_share(here) < profile.grass_reserve) return {};
    if (enemy_distance(mind.memory, here, here.self().position) < point_blank) return {};
    const auto spot =
        hidden_spot_from(mind, here, duel.target.last().position, {own_spot(here), ZoneKind::Grass, profile.grass_hop},
                         here.config.biomes.forest.grass_sight_range);
    if (!spot) return {};
    Tactic hop = against(duel, Mode::cover, spot);
    hop.run = true;
    return hop;
}

float approach_speed(const Here& here, const Duel& duel) {
    return -dot(duel.target.last().velocity, direction_to(here, duel.target.last().position));
}

std::optional<Tactic> wait_in_grass(const Here& here, const Duel& duel) {
    const auto& profile = here.profile;
    if (!(profile.grass_ambush > 0) || duel.under_fire || !here.self().concealed) return {};
    const bool shotgun = here.self().in_hand == Weapon::Shotgun;
    const float from = shotgun ? std::min(profile.grass_ambush, profile.shotgun_range) : profile.grass_ambush;
    if (duel.distance <= from || !(approach_speed(here, duel) > 0.3f)) return {};
    Tactic ambush = against(duel, Mode::hold);
    ambush.hold_fire = true;
    return ambush;
}

std::optional<Tactic> wait_under_water(const Mind& mind, const Here& here, const Duel& duel) {
    if (!mind.combat.meeting.dive || duel.under_fire || !may_hide_under_water(mind, here)) return {};
    const float rises_at =
        std::max(preferred_distance(here.profile, duel.weapon), here.config.biomes.lagoon.dive_sight_range);
    if (duel.distance <= rises_at) return {};
    Tactic ambush = against(duel, Mode::hold);
    ambush.hold_fire = ambush.crouch = true;
    return ambush;
}

std::optional<Tactic> heat_up_in_lava(const Mind& mind, const Here& here, const Duel& duel) {
    const auto& hot = here.self().hot_until;
    if (!(here.profile.lava_heat > 0) || (hot && *hot > here.now() + 60)) return {};
    const auto spot = find_lava(mind, here, here.self().room, here.profile.lava_heat);
    return spot ? std::optional(against(duel, Mode::close_in, spot)) : std::nullopt;
}

}  // namespace

std::optional<ZoneKind> zone_of(const Here& here, const Spot& spot) {
    return qv_sim::nav::zone_at(*here.site.arena.grids[spot.room], spot.at);
}

bool is_on_cross(const Here& here, Vec2 at, float margin) {
    const auto& arena = here.site.arena.config;
    const float half = arena.gate_width / 2 - margin;
    return std::abs(at.x - arena.gate_center_offset) < half || std::abs(at.y - arena.gate_center_offset) < half;
}

std::optional<Spot> find_hideout(const Mind& mind, const Here& here, Vec3 threat) {
    const auto& profile = here.profile;
    const auto& biomes = here.config.biomes;
    const Spot own = own_spot(here);
    if (in_own(here, Biome::Forest, RaceTrait::GrassCover)) {
        if (!(profile.grass_retreat > 0) || cover_share(here) < profile.grass_reserve) return {};
        return hidden_spot_from(mind, here, threat, {own, ZoneKind::Grass, profile.grass_retreat},
                                biomes.forest.grass_sight_range);
    }
    if (!in_own(here, Biome::Lagoon, RaceTrait::WaterWalker) || !(profile.dive_retreat > 0) ||
        !(cover_share(here) > 2 * profile.dive_reserve))
        return {};
    return hidden_spot_from(mind, here, threat, {own, ZoneKind::Water, profile.dive_retreat},
                            biomes.lagoon.dive_sight_range);
}

std::optional<Spot> find_lava(const Mind& mind, const Here& here, Room room, float reach) {
    const float side = here.site.arena.config.room_flat_size;
    const Spot from = room == here.self().room ? own_spot(here) : Spot{room, {side / 2, side / 2}};
    return nearest_ground(here, {from, ZoneKind::Lava, reach}, [&](const Spot& spot) {
        return enemy_distance(mind.memory, here, point_of(here, spot)) > point_blank;
    });
}

std::optional<Spot> find_water(const Here& here) {
    if (!in_own(here, Biome::Lagoon, RaceTrait::WaterWalker)) return {};
    return nearest_ground(here, {own_spot(here), ZoneKind::Water, 100}, [](const Spot&) { return true; });
}

std::optional<Spot> find_grass(const Here& here) {
    if (!in_own(here, Biome::Forest, RaceTrait::GrassCover) || cover_share(here) < here.profile.grass_reserve)
        return {};
    return nearest_ground(here, {own_spot(here), ZoneKind::Grass, 100}, [](const Spot&) { return true; });
}

float cover_share(const Here& here) {
    return static_cast<float>(here.self().cover_left) / std::max(cover_time(here), 1.0f);
}

bool is_diving(const Here& here) { return here.self().concealed && here.self().zone == ZoneKind::Water; }

bool may_hide_under_water(const Mind& mind, const Here& here) {
    const float reserve = here.profile.dive_reserve * (is_diving(here) ? 1.0f : 2.0f);
    const float seen_from = here.config.biomes.lagoon.dive_sight_range + 1;
    return here.self().may_dive && is_home(here, here.self().room) && here.self().zone == ZoneKind::Water &&
           cover_share(here) > reserve && enemy_distance(mind.memory, here, here.self().position) > seen_from;
}

std::optional<Tactic> use_ground(Mind& mind, const Here& here, const Duel& duel) {
    if (!duel.seen || !is_home(here, here.self().room)) return {};
    if (has_trait(here, RaceTrait::GrassCover)) {
        if (auto hop = hop_to_grass(mind, here, duel)) return hop;
        return wait_in_grass(here, duel);
    }
    if (has_trait(here, RaceTrait::WaterWalker)) return wait_under_water(mind, here, duel);
    return has_trait(here, RaceTrait::LavaProof) ? heat_up_in_lava(mind, here, duel) : std::nullopt;
}

}  // namespace qv_ai::bot
