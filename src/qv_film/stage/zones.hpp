#pragma once

#include <initializer_list>
#include <optional>
#include <vector>

#include "qv_film/stage/scout.hpp"

// Places on the ground of a biome, and who sees them from two sides.
namespace qv_film::stage {

// All free ones inside zones of this kind.
std::vector<Place> zone_places(const Scout& scout, Biome biome, ZoneKind kind);
// The first with a view of the middle of the room.
std::optional<Place> zone_place(const Scout& scout, Biome biome, ZoneKind kind);

// What a fighter in a zone looks at: the middle of the room, or past it if it stands there.
Vec3 look_from_zone(const Scout& scout, Place place);

// A place to step to from a zone, outside of all zones.
std::optional<Place> way_out(const Scout& scout, Place from, std::optional<Vec3> seen = {});

struct TwoWatchers {
    Place place, first, second;
    Vec3 target;  // over the place
};
// Two watchers, 11 and 13 m away, who see a point over the place.
std::optional<TwoWatchers> find_two_watchers(const Scout& scout, Biome biome, ZoneKind kind, float height);
// The first at one of `distances`, the second 13 to 16 m away.
std::optional<TwoWatchers> find_two_watchers(const Scout& scout, const std::vector<Place>& places,
                                             std::initializer_list<float> distances, float height);

}  // namespace qv_film::stage
