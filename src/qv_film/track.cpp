#include <algorithm>

#include "qv_film/run.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"

// Where a film's camera is at any moment.
namespace qv_film {

using namespace qv_sim;

namespace {

Vec3 chest_of(const movement::Motion& motion) { return motion.position + motion.up * aim_height; }

}  // namespace

Vec3 FilmRun::point_of(const sim::Sim& match, const Target& target, Room otherwise) const {
    if (const auto* actor = std::get_if<ActorIndex>(&target)) return chest_of(match.fighters[fighters[*actor]].motion);
    const Spot& spot = std::get<Spot>(target);
    return point_in_room(*match.arena, match.cube, spot.room.value_or(otherwise), spot.at);
}

std::size_t FilmRun::shot_at(float seconds) const {
    const auto later = std::ranges::upper_bound(film->shots, seconds, {}, &CameraShot::start);
    return later == film->shots.begin() ? 0 : static_cast<std::size_t>(later - film->shots.begin() - 1);
}

// The Cube as it was at a tick: a camera that doesn't ride stays where its room was then.
const qv_cube::Cube& FilmRun::cube_at(Tick tick) const {
    const auto later = std::ranges::upper_bound(cubes_, tick, {}, &std::pair<Tick, qv_cube::Cube>::first);
    return later == cubes_.begin() ? cubes_.front().second : std::prev(later)->second;
}

Camera FilmRun::camera_of(const sim::Sim& match, std::size_t index, float seconds, const Scenery& scenery) const {
    const CameraShot& shot = film->shots[index];
    const auto point = [&](Room room, Vec3 at) {
        if (shot.ride) return scenery.point(room, at);
        return point_in_room(*match.arena, cube_at(shot.start > 0 ? ticks_of(shot.start) : 0), room, at);
    };
    Camera camera{.eye = point(shot.room, shot.at)};
    camera.up = point(shot.room, shot.at + Vec3{0, 0, 1}) - camera.eye;
    if (const auto* spot = std::get_if<Spot>(&shot.look))
        camera.look = point(spot->room.value_or(shot.room), spot->at);
    else
        camera.look = scenery.chest(fighters[std::get<ActorIndex>(shot.look)]);
    if (shot.eyes) camera.eyes = fighters.front();
    if (index == 0 || !(shot.over > 0) || seconds >= shot.start + shot.over) return camera;

    const Camera before = camera_of(match, index - 1, seconds, scenery);
    const float part = std::clamp((seconds - shot.start) / shot.over, 0.0f, 1.0f);
    const float share = part * part * (3 - 2 * part);
    const auto mix = [&](Vec3 a, Vec3 b) { return a * (1 - share) + b * share; };
    camera.eye = mix(before.eye, camera.eye);
    camera.look = mix(before.look, camera.look);
    camera.up = geom::normalised(mix(before.up, camera.up)).value_or(camera.up);
    return camera;
}

Camera FilmRun::camera(const sim::Sim& match, float seconds, const Scenery& scenery) const {
    return camera_of(match, shot_at(seconds), seconds, scenery);
}

Camera FilmRun::camera(const sim::Sim& match, float seconds) const {
    return camera(match, seconds,
                  {.point = [&](Room room, Vec3 at) { return point_in_room(*match.arena, match.cube, room, at); },
                   .chest = [&](sim::FighterId fighter) { return chest_of(match.fighters[fighter].motion); }});
}

Vec3 point_in_room(const arena::Arena& arena, const qv_cube::Cube& cube, Room room, Vec3 at) {
    const auto& frame = arena.frames[room];
    return geom::turned(cube.orientations[frame.block], map::to_block(frame, at));
}

}  // namespace qv_film
