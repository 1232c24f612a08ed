#include "qv_ai/bot/harm.hpp"

#include <algorithm>

#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::config::Biome;
using qv_sim::config::PropKind;
using qv_sim::config::Race;
using qv_sim::config::RaceTrait;
using qv_sim::config::ZoneKind;

constexpr float hardly_any = 6;  // HP

Biome biome_at(const Here& here, Room room) {
    return room == here.self().room ? here.self().biome : biome_of(here, room);
}

// Each kind of zone occurs in one biome only, so most rooms are ruled out without a look at their grid.
using ZoneAt = std::optional<ZoneKind>(const qv_sim::nav::Grid&, Vec2);
bool lies_on_harmful_zone(const Here& here, Race race, const Spot& spot, ZoneAt zone_at) {
    const auto zone = [&] { return zone_at(*here.site.arena.grids[spot.room], spot.at); };
    const auto& entry = here.config.races.race(race);
    switch (biome_at(here, spot.room)) {
        case Biome::Forge: return zone() == ZoneKind::Lava && entry.race_trait != RaceTrait::LavaProof;
        case Biome::Mycelium: return zone() == ZoneKind::Spores && entry.race_trait != RaceTrait::SporeDecoy;
        case Biome::ServerRoom: return zone() == ZoneKind::Track && entry.home_biome != Biome::ServerRoom;
        default: return false;
    }
}

// Calls `see(solid, reach)` for each piece of a room that wears down fighters within `reach`, until it returns true.
// The bot only knows a reactor's core while it is in that room.
template <class See>
bool any_source(const Here& here, Race race, Room room, See see) {
    const Biome biome = biome_at(here, room);
    if (biome != Biome::Reactor && biome != Biome::Garden) return false;
    const auto& entry = here.config.races.race(race);
    if (entry.home_biome == biome) return false;
    const auto& pieces = here.site.arena.layouts[room].pieces;
    constexpr float berth = 0.3f;
    if (biome == Biome::Reactor)
        return room == here.self().room && here.seen.core && !entry.radiation_proof &&
               see(pieces[*here.seen.core].solid, here.config.biomes.reactor.rings.back().range + berth);
    const float reach = here.config.biomes.garden.sting_range + here.config.fighter.capsule_radius + berth;
    return std::ranges::any_of(pieces, [&](const qv_sim::arena::Piece& piece) {
        return (piece.prop == PropKind::ThornHedge || piece.prop == PropKind::FlyTrap) && see(piece.solid, reach);
    });
}

bool is_near_harm(const Here& here, Race race, const Spot& spot) {
    return any_source(here, race, spot.room, [&](const qv_sim::geom::Solid& solid, float reach) {
        return qv_sim::geom::nearest(solid, Vec3{spot.at.x, spot.at.y, 0}).distance < reach;
    });
}

}  // namespace

bool is_frail(const Here& here) { return here.self().fallen || hp(here.self().health) < hardly_any; }

bool is_harmful(const Here& here, const Spot& spot) {
    if (!here.config.biomes.biome_features) return false;
    return is_frail(here) ? would_fall_again(here, here.self().race, spot)
                          : lies_on_harmful_zone(here, here.self().race, spot, qv_sim::nav::zone_at);
}

bool would_fall_again(const Here& here, Race race, const Spot& spot) {
    return here.config.biomes.biome_features &&
           (lies_on_harmful_zone(here, race, spot, qv_sim::nav::zone_near) || is_near_harm(here, race, spot));
}

Spot nearest_safe_spot(const Here& here, const Spot& spot) {
    if (!is_harmful(here, spot)) return spot;
    const auto safe = qv_sim::nav::nearest_free_cell(*here.site.arena.grids[spot.room], spot.at, [&](Vec2 at) {
        return !is_harmful(here, {spot.room, at});
    });
    return {spot.room, safe.value_or(spot.at)};
}

const qv_sim::nav::Grid& walking_grid(const Here& here) {
    const Room room = here.self().room;
    const auto& grid = *here.site.arena.grids[room];
    if (!here.config.biomes.biome_features || !is_frail(here)) return grid;
    thread_local qv_sim::nav::Grid burning;
    burning = grid;
    any_source(here, here.self().race, room, [&](const qv_sim::geom::Solid& solid, float reach) {
        const auto box = qv_sim::geom::bounds(solid);
        const auto cell = [&](float at) {
            return std::clamp(static_cast<int>(at / qv_sim::nav::cell_size), 0, grid.side - 1);
        };
        for (int row = cell(box.min.y - reach); row <= cell(box.max.y + reach); ++row)
            for (int column = cell(box.min.x - reach); column <= cell(box.max.x + reach); ++column) {
                const Vec2 at = qv_sim::nav::cell_center(column, row);
                if (qv_sim::geom::nearest(solid, Vec3{at.x, at.y, 0}).distance < reach)
                    burning.at(column, row).zone = static_cast<std::uint8_t>(static_cast<int>(ZoneKind::Lava) + 1);
            }
        return false;
    });
    // On the rounded edge of the room, the nearest cell of the flat floor may burn although the bot stands safely.
    const Spot own = own_spot(here);
    if (!is_harmful(here, own)) burning.cells[qv_sim::nav::cell_under(grid, own.at)].zone = 0;
    return burning;
}

}  // namespace qv_ai::bot
