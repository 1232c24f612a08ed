#include <algorithm>
#include <fmt/format.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/tracks.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"

// What awaits guests in the homes of the Cybers, the Quantums and the Plants.
namespace qv_film::stage {

using namespace qv_sim;

namespace {

StageSet::Wish at_home_in(const StageSet& set, Biome biome, bool at_home) {
    return [config = set.match.config, biome, at_home](const sim::Fighter& fighter) {
        return (config->races.race(fighter.race).home_biome == biome) == at_home;
    };
}

std::string_view race_name(const StageSet& set, FighterId fighter) {
    return qv_base::name_of(set.match.fighters[fighter].race);
}

struct TrackPlace {
    Place track, watcher;
    std::uint8_t quarter = 0;
};

// Tries twelve places along the track.
std::optional<TrackPlace> watch_track(const StageSet& set, Room room, const arena::Zone& zone) {
    const auto& scout = set.scout;
    const auto* track = std::get_if<geom::Rect>(&zone.shape);
    if (!track || zone.kind != ZoneKind::Track) return {};
    const Vec2 size = track->max - track->min, middle = (track->min + track->max) * 0.5f;
    const bool along_u = size.x >= size.y;
    for (int i = 0; i < 12; ++i) {
        const float share = (static_cast<float>(i) + 0.5f) / 12;
        const Place place{room, along_u ? Vec2{track->min.x + size.x * share, middle.y}
                                        : Vec2{middle.x, track->min.y + size.y * share}};
        if (!scout.is_free(place)) continue;
        for (const float away : {5.0f, 4.0f, 6.0f, 3.5f})
            if (const auto watcher = scout.place_round(place, away, scout.eyes(place)))
                return TrackPlace{place, *watcher, game::quarter_of(set.match, zone)};
    }
    return {};
}

// The first tick of the scene, within ten seconds, at which the tracks of a quarter are in this state.
std::string first_tick(const StageSet& set, std::uint8_t quarter, sim::TrackState state) {
    for (Tick tick = 0; tick < 600; ++tick) {
        const auto current = game::current_at(set.match, set.match.tick + tick, quarter);
        if (current && current->state == state) return fmt::format("Some({})", tick);
    }
    return "None";
}

}  // namespace

std::string track_watch(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms_of(Biome::ServerRoom);
    std::optional<TrackPlace> found;
    for (const Room room : rooms)
        for (const auto& zone : set.match.arena->layouts[room].zones)
            if (!found) found = watch_track(set, room, zone);
    if (!found) return fmt::format("no free spot on a track in {} Server Rooms", rooms.size());

    const auto guest = set.pick({at_home_in(set, Biome::ServerRoom, false)});
    set.say(
        "stage: fighter {} stands on a track of group {} in room {}; the player {} looks at it across the tracks "
        "(--follow); the group blinks from --at-tick {}, is live from {}",
        guest, found->quarter, found->track.room, set.player, first_tick(set, found->quarter, sim::TrackState::warning),
        first_tick(set, found->quarter, sim::TrackState::live));
    set.put(set.player, found->watcher, scout.eyes(found->track));
    set.put(guest, found->track, scout.eyes(found->watcher));
    return {};
}

// ---- Tiles ----

namespace {

// Of all places with a view of the tile, the one that has the barrier behind it, too.
std::optional<Place> watch_tile(const StageSet& set, Place tile) {
    const auto& scout = set.scout;
    const auto& barriers = set.match.biomes->quantum_field.barriers;
    const auto barrier = std::ranges::find(barriers, tile.room, &sim::Barrier::room);
    std::optional<Place> best;
    float best_score = 0;
    for (const float away : {5.0f, 6.0f, 4.5f, 7.0f})
        for (int i = 0; i < 16; ++i) {
            const Place place = tile.moved(heading(i, 16) * away);
            if (!scout.is_open(place) || !scout.sees(place, scout.eyes(tile))) continue;
            const Vec2 middle = barrier == barriers.end() ? place.at : (barrier->from + barrier->to) * 0.5f;
            const float score = dot(unit(tile.at - place.at, {}), unit(middle - place.at, {}));
            if (best && score <= best_score) continue;
            best = place;
            best_score = score;
        }
    return best;
}

}  // namespace

std::string tile_pairs(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms_of(Biome::QuantumField);
    if (rooms.empty()) return "no Quantum Field in the match";
    std::vector<Place> tiles;
    std::optional<Place> watcher;
    for (const Room room : rooms) {
        tiles.clear();
        for (const auto& zone : set.match.arena->layouts[room].zones)
            if (zone.kind == ZoneKind::Tile) tiles.push_back({room, geom::center(zone.shape)});
        if (tiles.size() >= 4) watcher = watch_tile(set, tiles[0]);
        if (watcher) break;
    }
    if (!watcher) return "no tile seen from a free place";

    const auto host = set.pick({at_home_in(set, Biome::QuantumField, true)});
    const auto guest = set.pick({at_home_in(set, Biome::QuantumField, false)});
    set.say(
        "stage: in room {} fighter {} ({}) steps on a tile of pair 0, fighter {} ({}) on one of pair 1; the player {} "
        "looks at the tile of the first (--follow)",
        watcher->room, host, race_name(set, host), guest, race_name(set, guest), set.player);
    const Vec3 eyes = scout.eyes(*watcher);
    set.put(set.player, *watcher, scout.eyes(tiles[0]));
    set.put(host, tiles[0], eyes);
    set.put(guest, tiles[2], eyes);
    return {};
}

// ---- Vines ----

namespace {

struct RingPlace {
    Place middle, watcher;
    float radius = 0;
};

std::optional<RingPlace> watch_ring(const Scout& scout, Place middle) {
    if (!scout.is_free(middle)) return {};
    const auto at = [&](float radius, int i) { return middle.moved(heading(i, 12) * radius); };
    for (const float radius : {2.5f, 2.0f, 1.6f}) {
        bool free = true;
        for (int i = 0; i < 12 && free; ++i) free = scout.is_free(at(radius, i));
        if (!free) continue;
        for (const float away : {6.0f, 5.0f, 7.0f, 4.5f})
            for (int i = 0; i < 16; ++i) {
                const Place watcher = middle.moved(heading(i, 16) * away);
                bool sees = scout.is_open(watcher) && scout.sees(watcher, scout.eyes(middle));
                for (int k = 0; k < 12 && sees; ++k) sees = scout.sees(watcher, scout.over(at(radius, k), 0.3f));
                if (sees) return RingPlace{middle, watcher, radius};
            }
        return {};
    }
    return {};
}

}  // namespace

std::string vine_ring(StageSet& set) {
    const auto& scout = set.scout;
    std::vector<Vec2> points;
    for (float u = 0.5f; u < scout.side; ++u)
        for (float v = 0.5f; v < scout.side; ++v) points.push_back({u, v});
    std::ranges::stable_sort(points, {}, [&](Vec2 point) { return length(point - scout.middle()); });
    std::optional<RingPlace> found;
    for (const Room room : scout.rooms_of(Biome::Garden))
        for (const Vec2 point : points)
            if (!found) found = watch_ring(scout, {room, point});
    if (!found) return "no free ring in a Garden room";

    const auto host = set.pick({at_home_in(set, Biome::Garden, true)});
    const auto guest = set.pick({at_home_in(set, Biome::Garden, false)});
    set.say(
        "stage: in room {} fighter {} ({}) stands, fighter {} ({}) runs round it until the vines grab it; the player "
        "{} looks at the first (--follow)",
        found->middle.room, host, race_name(set, host), guest, race_name(set, guest), set.player);
    const Vec2 way = unit(found->watcher.at - found->middle.at);
    const Vec3 middle = scout.eyes(found->middle);
    set.put(set.player, found->watcher, middle);
    set.put(host, found->middle, scout.eyes(found->watcher));
    set.put(guest, found->middle.moved(left_of(way) * found->radius), middle).strafe = 1;
    return {};
}

}  // namespace qv_film::stage
