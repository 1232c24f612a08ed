#include "qv_show/rooms/reach.hpp"

#include "qv_cube/cube.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

constexpr int borders = 2;
constexpr float high_up = 9;  // metres above the floor: from here the eye sees over the walls

void add(Wanted& wanted, qv_cube::Room room) {
    if (wanted.set.has(room)) return;
    wanted.set.add(room);
    wanted.order.push_back(room);
}

}  // namespace

Wanted wanted_rooms(const Scene& scene) {
    const auto& arena = *scene.sim.arena;
    const TapeFrame& frame = scene.frame;
    const Vec3 eye = scene.eye.place.translation;
    std::vector<qv_cube::Cube> cubes{frame.cube};
    if (const auto& turning = frame.turning)
        turn(cubes.emplace_back(frame.cube), turning->in_match ? opposite(turning->move) : turning->move);

    Wanted wanted;
    for (const qv_cube::Cube& cube : cubes) add(wanted, qv_sim::arena::room_under({arena, cube}, eye));
    for (std::size_t from = 0, step = 0; step < borders; ++step)
        for (const std::size_t to = wanted.order.size(); from < to; ++from)
            for (const qv_cube::Cube& cube : cubes)
                for (const auto& next : neighbours(cube, wanted.order[from])) add(wanted, next.room);
    wanted.around = wanted.order.size();
    if (scene.eye.outside == 0 && height_at(arena.shape, eye) < high_up) return wanted;

    const float half = arena.shape.flat_half + arena.shape.edge_radius;
    for (const qv_cube::Face face : qv_cube::all_faces)
        if (eye[axis_of(face)] * static_cast<float>(sign(side_of(face))) > half)
            for (const qv_cube::Cube& cube : cubes)
                for (const auto room : rooms_on_face(cube, face)) add(wanted, qv_cube::Room(room));
    return wanted;
}

}  // namespace qv_show::rooms
