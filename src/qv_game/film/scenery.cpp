#include "qv_game/film/scenery.hpp"

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

qv_film::Scenery scenery_of(const qv_show::TapeFrame& frame, const qv_sim::arena::Arena& arena) {
    const auto point = [&](qv_cube::Room room, engine::Vec3 at) {
        const engine::Vec3 before = qv_film::point_in_room(arena, frame.cube, room, at);
        if (!frame.turning) return before;
        const auto& [direction, axis, layer] = frame.turning->move;
        const bool turns = cell_of(frame.cube, arena.frames[room].block)[axis] == layer;
        return turns ? engine::rotate(rotation(*frame.turning), before) : before;
    };
    const auto chest = [&](qv_sim::sim::FighterId fighter) {
        const qv_show::Body& body = frame.fighters[fighter];
        return body.feet + body.up * qv_film::aim_height;
    };
    return {.point = point, .chest = chest};
}

}  // namespace qv_game
