#include "qv_film/stage/zones.hpp"

#include <algorithm>

#include "qv_sim/geom/footprint.hpp"

namespace qv_film::stage {
namespace {

using qv_sim::arena::Zone;
using namespace qv_sim;

constexpr float aside_cos = 0.7f;  // of the least angle between two watchers

float radius_of(const Zone& zone) {
    if (const auto* disc = std::get_if<geom::Disc>(&zone.shape)) return disc->radius;
    const auto& [min, max] = std::get<geom::Rect>(zone.shape);
    return std::min(max.x - min.x, max.y - min.y) / 2;
}

// Its centre, then rings outwards.
std::vector<Place> places_in(Room room, const Zone& zone) {
    const Place centre{room, geom::center(zone.shape)};
    std::vector<Place> places{centre};
    for (int ring = 1; ring < 4; ++ring)
        for (int i = 0; i < 8; ++i)
            places.push_back(centre.moved(heading(i, 8) * (static_cast<float>(ring) * radius_of(zone) / 4)));
    std::erase_if(places, [&](const Place& place) { return !geom::contains(zone.shape, place.at); });
    return places;
}

template <class Fits>
std::vector<Place> collect(const Scout& scout, Biome biome, ZoneKind kind, Fits fits, bool first_only) {
    std::vector<Place> found;
    for (const Room room : scout.rooms_of(biome))
        for (const Zone& zone : scout.match.arena->layouts[room].zones) {
            if (zone.kind != kind) continue;
            for (const Place& place : places_in(room, zone)) {
                if (!fits(place)) continue;
                found.push_back(place);
                if (first_only) return found;
            }
        }
    return found;
}

// A watcher at this distance from a place who sees the target, well away from the heading of another one.
struct Watcher {
    Place place;
    Vec2 heading;
};
std::optional<Watcher> watcher_round(const Scout& scout, Place centre, float away, Vec3 target, bool outside_zones,
                                     std::optional<Vec2> other) {
    for (int i = 0; i < 32; ++i) {
        const Vec2 way = heading(i, 32);
        if (other && dot(way, *other) > aside_cos) continue;
        const Place place = centre.moved(way * away);
        if ((!outside_zones || scout.outside_zones(place)) && scout.is_free(place) && scout.sees(place, target))
            return Watcher{place, way};
    }
    return {};
}

std::optional<TwoWatchers> two_watchers_at(const Scout& scout, Place place, float first_away,
                                           std::initializer_list<float> second_away, float height, bool outside_zones) {
    const Vec3 target = scout.over(place, height);
    const auto first = watcher_round(scout, place, first_away, target, outside_zones, {});
    if (!first) return {};
    for (const float away : second_away)
        if (const auto second = watcher_round(scout, place, away, target, outside_zones, first->heading))
            return TwoWatchers{place, first->place, second->place, target};
    return {};
}

}  // namespace

std::vector<Place> zone_places(const Scout& scout, Biome biome, ZoneKind kind) {
    return collect(
        scout, biome, kind, [&](const Place& place) { return scout.is_free(place); }, false);
}

Vec3 look_from_zone(const Scout& scout, Place place) {
    const bool at_middle = length(place.at - scout.middle()) <= 1;
    return scout.eyes(at_middle ? place.moved({4, 0}) : Place{place.room, scout.middle()});
}

std::optional<Place> zone_place(const Scout& scout, Biome biome, ZoneKind kind) {
    const auto fits = [&](const Place& place) {
        return scout.is_free(place) && scout.sees(place, look_from_zone(scout, place));
    };
    const auto found = collect(scout, biome, kind, fits, true);
    return found.empty() ? std::nullopt : std::optional(found.front());
}

std::optional<Place> way_out(const Scout& scout, Place from, std::optional<Vec3> seen) {
    for (const float away : {3.0f, 4.0f, 5.0f})
        for (int i = 0; i < 16; ++i)
            if (const Place place = from.moved(heading(i, 16) * away);
                scout.is_open(place) && (!seen || scout.sees(place, *seen)))
                return place;
    return {};
}

std::optional<TwoWatchers> find_two_watchers(const Scout& scout, Biome biome, ZoneKind kind, float height) {
    const auto places = zone_places(scout, biome, kind);
    for (const bool outside_zones : {true, false})
        for (const Place& place : places)
            if (auto found = two_watchers_at(scout, place, 11, {13}, height, outside_zones)) return found;
    return {};
}

std::optional<TwoWatchers> find_two_watchers(const Scout& scout, const std::vector<Place>& places,
                                             std::initializer_list<float> distances, float height) {
    for (const bool outside_zones : {true, false})
        for (const float away : distances)
            for (const Place& place : places)
                if (auto found = two_watchers_at(scout, place, away, {13, 14, 15, 16}, height, outside_zones))
                    return found;
    return {};
}

}  // namespace qv_film::stage
