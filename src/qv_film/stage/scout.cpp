#include "qv_film/stage/scout.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_film::stage {
namespace {

using namespace qv_sim;

constexpr float touching = 0.001f;         // metres: nothing fits between
constexpr float hidden_cos = 0.98006658f;  // of 0.2 rad: nearer to a body it hides what is behind
constexpr float body_radius = 0.5f;

bool behind(Vec3 camera, Vec3 body, Vec3 point) {
    const Vec3 to_body = body - camera, to_point = point - camera;
    return length(to_point) >= length(to_body) - body_radius && dot(unit(to_point), unit(to_body)) >= hidden_cos;
}

}  // namespace

Vec2 heading(float degrees) {
    const auto [sin, cos] = geom::sin_cos_deg(degrees);
    return {cos, sin};
}
Vec2 heading(int number, int of) { return heading(static_cast<float>(number) * 360 / static_cast<float>(of)); }

Vec2 unit(Vec2 way, Vec2 otherwise) {
    const float size = length(way);
    return std::isfinite(size) && size > 0 ? way * (1 / size) : otherwise;
}

Vec3 unit(Vec3 way) { return geom::normalised(way).value_or(Vec3{}); }

Vec3 turned_about(Vec3 axis, Vec3 v, float degrees) {
    const auto [sin, cos] = geom::sin_cos_deg(degrees);
    return v * cos + cross(axis, v) * sin + axis * (dot(axis, v) * (1 - cos));
}

Vec3 tangent(Vec3 up) {
    const float sign = std::signbit(up.z) ? -1 : 1, k = -1 / (sign + up.z), b = up.x * up.y * k;
    return {b, sign + up.y * up.y * k, -up.y};
}

Scout::Scout(const sim::Sim& watched)
    : match(watched),
      site(qv_sim::sim::site(watched)),
      side(watched.config->arena.room_flat_size),
      eye_height(watched.config->fighter.eye_height) {}

Vec3 Scout::floor(Place place) const { return arena::floor_point(site, place.room, place.at); }
Vec3 Scout::up(Vec3 point) const { return geom::nearest_floor(match.arena->shape, point).up; }
Vec3 Scout::over(Place place, float height) const {
    const Vec3 on_floor = floor(place);
    return on_floor + up(on_floor) * height;
}
Vec3 Scout::body(Place place) const { return over(place, match.config->fighter.capsule_height / 2); }

bool Scout::inside(Vec2 at, float margin) const {
    return std::min(at.x, at.y) >= margin && std::max(at.x, at.y) <= side - margin;
}

Biome Scout::biome(Room room) const { return match.arena->layouts[room].biome; }

std::vector<Room> Scout::rooms() const {
    constexpr std::array faces{Biome::Regolith, Biome::CrystalCanyon, Biome::Lagoon,
                               Biome::Forge,    Biome::Forest,        Biome::Mycelium};
    std::vector<Room> rooms(match.arena->layouts.size());
    for (Room room = 0; room < rooms.size(); ++room) rooms[room] = room;
    std::ranges::stable_sort(rooms, {}, [&](Room room) {
        const auto rank = std::ranges::find(faces, biome(room)) - faces.begin();
        return rank == std::ssize(faces) ? -1 : rank;
    });
    return rooms;
}

std::vector<Room> Scout::rooms_of(Biome wanted) const {
    std::vector<Room> rooms;
    for (Room room = 0; room < match.arena->layouts.size(); ++room)
        if (biome(room) == wanted) rooms.push_back(room);
    return rooms;
}

bool Scout::outside_zones(Place place) const {
    const auto& zones = match.arena->layouts[place.room].zones;
    return std::ranges::none_of(zones, [&](const auto& zone) { return geom::contains(zone.shape, place.at); });
}

bool Scout::is_free(Place place) const {
    if (!inside(place.at)) return false;
    const Vec3 feet = floor(place), above = up(feet);
    const auto over_head =
        arena::cast_ray(site, arena::For::Step, feet + above * eye_height, -above, eye_height + 0.2f);
    if (over_head && over_head->obstacle != arena::Obstacle::Floor) return false;
    const Vec3 chest = feet + above * 0.9f, ahead = tangent(above);
    for (int i = 0; i < 8; ++i)
        if (arena::cast_ray(site, arena::For::Step, chest, turned_about(above, ahead, static_cast<float>(i) * 45),
                            0.6f))
            return false;
    return true;
}

bool Scout::clear(Vec3 from, Vec3 to) const {
    // As strictly as shots are stopped: in a picture a bulge of the floor does hide things.
    const float gap = distance(from, to);
    return gap < touching || !arena::cast_ray(site, arena::For::Shot, from, (to - from) / gap, gap);
}

Vec3 Scout::camera(Vec3 eye, Vec3 above, Vec3 target) const {
    const Vec3 ahead = geom::normalised(target - eye).value_or(Vec3{1, 0, 0});
    const Vec3 right = geom::normalised(cross(ahead, above)).value_or(tangent(ahead));
    return eye - ahead * 4 + right * 1.25f + above * 0.35f;
}

bool Scout::sees(Place place, Vec3 target) const {
    const Vec3 feet = floor(place), above = up(feet), eye = feet + above * eye_height;
    const Vec3 shoulder = camera(eye, above, target);
    return clear(eye, target) && clear(shoulder, target) && clear(eye, shoulder);
}

bool Scout::frames(Vec3 feet, Vec3 aim, std::span<const Vec3> points, std::optional<Vec3> other) const {
    const Vec3 above = up(feet), eye = feet + above * eye_height;
    const Vec3 shoulder = camera(eye, above, aim);
    const Vec3 own = feet + above * (match.config->fighter.capsule_height / 2);
    return clear(eye, shoulder) && std::ranges::all_of(points, [&](Vec3 point) {
               return clear(eye, point) && clear(shoulder, point) && !behind(shoulder, own, point) &&
                      !(other && behind(shoulder, *other, point));
           });
}

bool Scout::shows(Vec3 feet, Vec3 aim, Vec3 point) const {
    constexpr float cos_of_picture = 0.71f;
    const Vec3 above = up(feet), eye = feet + above * eye_height, shoulder = camera(eye, above, aim);
    const Vec3 own = feet + above * (match.config->fighter.capsule_height / 2);
    return dot(unit(point - shoulder), unit(aim - eye)) > cos_of_picture && clear(shoulder, point) &&
           !behind(shoulder, own, point);
}

Scout::Shown Scout::most_shown(Vec3 feet, Vec3 aim, std::span<const Vec3> points) const {
    const Vec3 above = up(feet), eye = feet + above * eye_height;
    Shown best{aim};
    for (const float degrees : {0.0f, 8.0f, 14.0f, 20.0f, -8.0f}) {
        const Vec3 beside = eye + turned_about(above, aim - eye, degrees);
        const auto shown = std::ranges::count_if(points, [&](Vec3 point) { return shows(feet, beside, point); });
        if (shown > best.points) best = {beside, shown};
    }
    return best;
}

bool Scout::has_view(Place place, Vec3 aim, float metres) const {
    const Vec3 feet = floor(place), above = up(feet), eye = feet + above * eye_height,
               shoulder = camera(eye, above, aim);
    constexpr float degrees[] = {-18, -12, -6, 0, 6, 12, 18};
    return std::ranges::all_of(degrees, [&](float beside) {
        return clear(shoulder, shoulder + turned_about(above, unit(aim - shoulder), beside) * metres);
    });
}

std::optional<Place> Scout::place_round(Place centre, float radius, Vec3 target) const {
    for (int i = 0; i < 16; ++i)
        if (const Place place = centre.moved(heading(i, 16) * radius); is_open(place) && sees(place, target))
            return place;
    return {};
}

}  // namespace qv_film::stage
