#include "qv_film/stage/lanes.hpp"

#include <algorithm>
#include <array>
#include <cmath>

namespace qv_film::stage {
namespace {

struct Start {
    Vec2 at, way;
};

// From the edges towards the middle of a room, then both diagonals.
std::vector<Start> starts(float side) {
    constexpr float margin = 1.5f;
    const float far = side - margin;
    std::vector<Start> all;
    for (const float share : {0.2f, 0.35f, 0.5f, 0.65f, 0.8f}) {
        const float across = share * side;
        all.push_back({{margin, across}, {1, 0}});
        all.push_back({{across, margin}, {0, 1}});
        all.push_back({{far, across}, {-1, 0}});
        all.push_back({{across, far}, {0, -1}});
    }
    all.push_back({{margin, margin}, unit(Vec2{1, 1})});
    all.push_back({{far, margin}, unit(Vec2{-1, 1})});
    return all;
}

bool is_clear(const Scout& scout, const Lane& lane) {
    if (!scout.inside(lane.end.at) || !scout.is_open(lane.start) || !scout.is_open(lane.end)) return false;
    for (int i = 1; i < 8; ++i)
        if (!scout.outside_zones(lane.at(lane.length() * static_cast<float>(i) / 8))) return false;
    return scout.clear(scout.eyes(lane.start), scout.eyes(lane.end));
}

// Sixteen headings, those across the lane first.
std::array<Vec2, 16> headings_across(const Lane& lane) {
    std::array<Vec2, 16> headings;
    for (int i = 0; i < 16; ++i) headings[static_cast<std::size_t>(i)] = heading(i, 16);
    std::ranges::stable_sort(headings, {}, [way = lane.way()](Vec2 it) { return std::abs(dot(it, way)); });
    return headings;
}

}  // namespace

std::vector<Lane> clear_lanes(const Scout& scout, std::span<const Room> rooms, float length) {
    std::vector<Lane> lanes;
    for (const Room room : rooms)
        for (const auto& [at, way] : starts(scout.side)) {
            const Lane lane{{room, at}, {room, at + way * length}};
            if (is_clear(scout, lane)) lanes.push_back(lane);
        }
    return lanes;
}

namespace {

std::optional<WatchedLane> watched(const Scout& scout, std::span<const Lane> lanes, std::span<const float> shown) {
    for (const Lane& lane : lanes) {
        const Place middle = lane.middle();
        const Vec3 look = scout.eyes(middle);
        for (const Vec2 aside : {left_of(lane.way()), right_of(lane.way())})
            for (const float away : {8.0f, 7.0f, 6.0f, 9.0f, 5.0f}) {
                const Place place = middle.moved(aside * away);
                if (scout.is_open(place) && scout.sees(place, look) &&
                    scout.clear(scout.eyes(place), scout.eyes(lane.start)) &&
                    std::ranges::all_of(shown, [&](float share) {
                        return scout.shows(scout.floor(place), look, scout.body(lane.at(share * lane.length())));
                    }))
                    return WatchedLane{lane, place, look};
            }
    }
    return {};
}

}  // namespace

std::optional<WatchedLane> lane_watched(const Scout& scout, std::span<const Room> rooms, float length) {
    const std::vector<Lane> lanes = clear_lanes(scout, rooms, length);
    // Best with the whole lane in the picture, else with its start, else with neither.
    constexpr std::array shares{0.0f, 0.25f, 0.5f, 0.75f};
    for (const std::size_t count : {shares.size(), std::size_t{1}, std::size_t{0}})
        if (auto found = watched(scout, lanes, std::span(shares).first(count))) return found;
    return {};
}

std::optional<WatchedLane> framed(const Scout& scout, const Lane& lane, std::initializer_list<float> distances) {
    const Vec3 first = scout.body(lane.start), last = scout.body(lane.end);
    const Place middle = lane.middle();
    const auto headings = headings_across(lane);
    for (const float away : distances)
        for (const Vec2 aside : headings) {
            const Place place = middle.moved(aside * away);
            const bool in_the_way = std::abs(dot(aside * away, left_of(lane.way()))) < 1;
            if (in_the_way || !scout.is_open(place)) continue;
            const Vec3 feet = scout.floor(place), above = scout.up(feet), eye = feet + above * scout.eye_height;
            const Vec3 to_middle = (first + last) / 2 - eye;
            for (const float degrees : {look_past_degrees, 12.605071f, 21.772396f, 8.594367f}) {
                const Vec3 aim = eye + turned_about(above, to_middle, degrees);
                if (scout.frames(feet, aim, {first, last})) return WatchedLane{lane, place, aim};
            }
        }
    return {};
}

std::optional<WatchedLane> lane_framed(const Scout& scout, std::span<const Room> rooms,
                                       std::initializer_list<float> distances, float length) {
    for (const Lane& lane : clear_lanes(scout, rooms, length))
        if (auto found = framed(scout, lane, distances)) return found;
    return {};
}

std::vector<Vec3> bodies_at(const Scout& scout, std::span<const Sight> sights) {
    std::vector<Vec3> bodies;
    for (const Sight& sight : sights) bodies.push_back(scout.body(sight.at));
    return bodies;
}

std::optional<Place> watcher_of(const Scout& scout, const Lane& lane, Place centre,
                                std::initializer_list<float> distances, std::span<const Sight> sights, bool at_once) {
    const auto headings = headings_across(lane);
    const std::vector<Vec3> bodies = bodies_at(scout, sights);
    for (const float away : distances)
        for (const Vec2 aside : headings) {
            const Place place = centre.moved(aside * away);
            // The cheaper questions go first; all of them must hold.
            const auto seen = [&](const Sight& sight) {
                return std::ranges::all_of(
                    sight.heights, [&](float height) { return scout.sees(place, scout.over(sight.at, height)); });
            };
            if (!scout.inside(place.at) || !scout.is_open(place) || !std::ranges::all_of(sights, seen)) continue;
            if (!at_once ||
                scout.most_shown(scout.floor(place), scout.body(centre), bodies).points == std::ssize(bodies))
                return place;
        }
    return {};
}

}  // namespace qv_film::stage
