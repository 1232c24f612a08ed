#pragma once

#include <initializer_list>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "qv_film/stage/scout.hpp"

// Straight stretches of free floor, and places to watch them from.
namespace qv_film::stage {

struct Lane {
    Place start, end;

    Vec2 way() const { return unit(end.at - start.at); }
    float length() const { return qv_base::length(end.at - start.at); }
    Place at(float metres) const { return start.moved(way() * metres); }
    Place middle() const { return {start.room, (start.at + end.at) * 0.5f}; }
};

// All lanes of this length, room by room.
std::vector<Lane> clear_lanes(const Scout& scout, std::span<const Room> rooms, float length);

// Somebody who stands beside a lane, and what it looks at.
struct WatchedLane {
    Lane lane;
    Place watcher;
    Vec3 look;
};

// Looking across the middle of the lane.
std::optional<WatchedLane> lane_watched(const Scout& scout, std::span<const Room> rooms, float length);
// With both ends in the picture; `distances` from the middle are tried one after another.
std::optional<WatchedLane> lane_framed(const Scout& scout, std::span<const Room> rooms,
                                       std::initializer_list<float> distances, float length);
std::optional<WatchedLane> framed(const Scout& scout, const Lane& lane, std::initializer_list<float> distances);

// A point of a lane that has to be visible at all these heights.
struct Sight {
    Place at;
    std::initializer_list<float> heights;
};
// A place that sees all these points; if `at_once`, in one picture with nothing and nobody in front of them.
std::optional<Place> watcher_of(const Scout& scout, const Lane& lane, Place centre,
                                std::initializer_list<float> distances, std::span<const Sight> sights, bool at_once);
std::vector<Vec3> bodies_at(const Scout& scout, std::span<const Sight> sights);

// The first of some numbers for which a search finds something.
template <class Search>
auto first_of(std::initializer_list<float> numbers, Search search) -> decltype(search(0.0f)) {
    for (const float number : numbers)
        if (auto found = search(number)) return found;
    return {};
}

}  // namespace qv_film::stage
