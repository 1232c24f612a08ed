#pragma once

#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

#include "qv_film/film.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/sim.hpp"

// Where in a match a scene fits: places where one can stand, and what is seen from there. Searches change nothing.
namespace qv_film::stage {

namespace sim = qv_sim::sim;
using qv_sim::config::Biome;
using qv_sim::config::ZoneKind;

struct Place {
    Room room = 0;
    Vec2 at;

    Place moved(Vec2 by) const { return {room, at + by}; }
};

// ---- Directions on a floor ----

Vec2 heading(float degrees);  // from u towards v
Vec2 heading(int number, int of);
constexpr Vec2 left_of(Vec2 way) { return {-way.y, way.x}; }
constexpr Vec2 right_of(Vec2 way) { return {way.y, -way.x}; }
Vec2 unit(Vec2 way, Vec2 otherwise = {1, 0});

// ---- In space ----

Vec3 unit(Vec3 way);  // zero without a direction
Vec3 turned_about(Vec3 axis, Vec3 v, float degrees);
Vec3 tangent(Vec3 up);  // a direction in the plane under `up`, always the same one

inline constexpr float look_past_degrees = 17.188734f;  // 0.3 rad: how far a watcher looks past what it watches

struct Scout {
    const sim::Sim& match;
    qv_sim::arena::Site site;
    float side;  // of a room's flat floor
    float eye_height;

    explicit Scout(const sim::Sim& watched);

    // ---- Points ----
    Vec3 floor(Place place) const;
    Vec3 up(Vec3 point) const;
    Vec3 over(Place place, float height) const;
    Vec3 eyes(Place place) const { return over(place, eye_height); }
    Vec3 body(Place place) const;  // its middle
    Vec2 middle() const { return {side / 2, side / 2}; }
    bool inside(Vec2 at, float margin = 1) const;

    // ---- Rooms ----
    std::vector<Room> rooms() const;                // those without a face first, then by how plain they are
    std::vector<Room> rooms_of(Biome biome) const;  // ascending
    Biome biome(Room room) const;

    // ---- Where one can stand ----
    bool outside_zones(Place place) const;  // of any kind
    bool is_free(Place place) const;        // a body has room there
    bool is_open(Place place) const { return outside_zones(place) && is_free(place); }

    // ---- What is seen ----
    bool clear(Vec3 from, Vec3 to) const;
    // Both by the eyes of a fighter and by the camera over its shoulder.
    bool sees(Place place, Vec3 target) const;
    // Whether the picture over the shoulder of a fighter who stands there and looks at `aim` shows the point.
    bool shows(Vec3 floor, Vec3 aim, Vec3 point) const;
    // Where to look, at `aim` or slightly beside it, so that the picture shows the most points.
    struct Shown {
        Vec3 aim;
        std::ptrdiff_t points = -1;
    };
    Shown most_shown(Vec3 floor, Vec3 aim, std::span<const Vec3> points) const;
    // Whether that picture shows all these points, and neither the fighter's own body nor `other` hides one.
    bool frames(Vec3 floor, Vec3 aim, std::span<const Vec3> points, std::optional<Vec3> other = {}) const;
    bool frames(Vec3 floor, Vec3 aim, std::initializer_list<Vec3> points, std::optional<Vec3> other = {}) const {
        return frames(floor, aim, std::span(points.begin(), points.size()), other);
    }

    // Whether the middle of that picture is free for this many metres in front of the camera.
    bool has_view(Place place, Vec3 aim, float metres) const;

    // The first place on a circle round another that is open and sees the target.
    std::optional<Place> place_round(Place centre, float radius, Vec3 target) const;

  private:
    Vec3 camera(Vec3 eye, Vec3 up, Vec3 target) const;
};

}  // namespace qv_film::stage
