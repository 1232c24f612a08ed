#include "qv_game/hud/facing.hpp"

#include <cmath>

#include "qv_sim/geom/turned.hpp"

namespace qv_game {

Vec3 normal_of(qv_cube::Face face) {
    Vec3 normal;
    const bool positive = static_cast<int>(qv_cube::side_of(face)) != 0;
    normal[static_cast<std::size_t>(qv_cube::axis_of(face))] = positive ? 1.0f : -1.0f;
    return normal;
}

qv_cube::Face face_towards(Vec3 way) {
    qv_cube::Face best = qv_cube::all_faces.front();
    for (const qv_cube::Face face : qv_cube::all_faces)
        if (dot(normal_of(face), way) > dot(normal_of(best), way)) best = face;
    return best;
}

namespace {

qv_cube::Orientation block_orientation(const qv_cube::Cube& cube, qv_cube::Room room) {
    return cube.orientations[qv_cube::block_of(cube.size, room)];
}

}  // namespace

void MapUp::follow(const qv_cube::Cube& cube, qv_sim::sim::FighterId now, qv_cube::Room now_in, Vec3 look) {
    if (now == fighter && now_in == room) return;
    const qv_cube::Face face = face_of(cube, now_in);
    const Vec3 before = normal_of(face_of(cube, room)), normal = normal_of(face);
    Vec3 up = this->now(cube);
    if (now != fighter || normal == before * -1.0f)
        up = qv_film::turn_axes(face, look).forward;
    else if (up == normal)
        up = before * -1.0f;
    else if (up == normal * -1.0f)
        up = before;
    *this = {now, now_in, qv_sim::geom::turned_back(block_orientation(cube, now_in), up)};
}

Vec3 MapUp::now(const qv_cube::Cube& cube) const { return qv_sim::geom::turned(block_orientation(cube, room), way); }

std::optional<qv_cube::Room> room_at(const qv_cube::Cube& cube, qv_cube::Face face, Vec3 place) {
    qv_cube::Cell cell;
    for (std::size_t axis = 0; axis < 3; ++axis)
        cell[axis] = static_cast<std::uint8_t>(std::lround((place[axis] + static_cast<float>(cube.size - 1)) / 2));
    return qv_cube::room_at(cube, face, cell);
}

std::array<std::vector<std::optional<qv_cube::Room>>, 4> rooms_around(const qv_cube::Cube& cube,
                                                                      const qv_film::TurnAxes& facing) {
    const auto& [normal, forward, right] = facing;
    const auto last = static_cast<float>(cube.size - 1);
    const std::pair<Vec3, Vec3> sides[] = {
        {right * -1.0f, forward * -1.0f}, {forward, right}, {right, forward * -1.0f}, {forward * -1.0f, right}};
    std::array<std::vector<std::optional<qv_cube::Room>>, 4> around;
    for (std::size_t i = 0; i < around.size(); ++i)
        for (int k = 0; k < cube.size; ++k)
            around[i].push_back(
                room_at(cube, face_towards(sides[i].first),
                        (normal + sides[i].first) * last + sides[i].second * (2 * static_cast<float>(k) - last)));
    return around;
}

}  // namespace qv_game
