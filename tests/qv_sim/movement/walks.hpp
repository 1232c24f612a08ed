#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

#include "qv_base/hash.hpp"
#include "qv_sim/arena/test_arena.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/movement/movement.hpp"

namespace qv_sim::movement {

// What went wrong in the worst tick of a walk.
struct Walk {
    bool finite = true;
    bool stays_outside = true;  // of everything solid, even between two ticks
    float sunk = 0;             // under the floor
    float overlap = 0;          // of the body with a wall or a prop
    std::uint64_t digest = 0;   // of where it led: the same with every compiler

    void worsen(const Walk& other) {
        finite &= other.finite;
        stays_outside &= other.stays_outside;
        sunk = std::max(sunk, other.sunk);
        overlap = std::max(overlap, other.overlap);
        digest += other.digest;
    }
};

// Runs, jumps and is blown about at random for this many ticks, while layers of the Cube turn.
inline Walk random_walk(const arena::Arena& arena, std::uint64_t seed, int ticks) {
    auto stream = rng::Stream::from_seed(seed, 1);
    qv_cube::Cube cube{.size = arena.shape.size};
    const auto room = qv_cube::Room(stream.below(static_cast<std::uint32_t>(arena.frames.size())));
    const Vec3 start = arena::marker_point({arena, cube}, room, arena::Marker::Spawn);
    const Vec3 up = geom::up_at(arena.shape, start);

    MoveTerms terms{.speed = 6,
                    .backward_factor = 0.8f,
                    .crouch_factor = 0.5f,
                    .acceleration = 60,
                    .air_factor = 0.3f,
                    .jump_speed = 6.9f,
                    .gravity = 20,
                    .gravity_factor = stream.coin() ? 1.0f : 0.4f,
                    .body = arena.fighter};
    Motion body{start, {}, up, geom::frame_basis(up, {1, 2, 3}).forward, true, true};
    MoveInput input;
    qv_cube::Move move;
    int turns_at = 0;
    Walk worst;
    for (int tick = 0; tick < ticks; ++tick) {
        if (stream.below(20) == 0) {
            input = {{stream.range(-1, 1), stream.range(-0.5f, 2)}, {}, stream.coin(), stream.below(8) == 0, true};
            input.look = body.facing + Vec3{stream.range(-1, 1), stream.range(-1, 1), stream.range(-1, 1)};
        }
        if (stream.below(200) == 0)
            body.velocity += Vec3{stream.range(-40, 40), stream.range(-40, 40), stream.range(-40, 40)};
        arena::Site site{arena, cube};
        if (turns_at == 0 && stream.below(200) == 0) {
            move = stream.pick(qv_cube::geometry(cube.size).moves);
            turns_at = tick + 60;
        }
        if (turns_at == tick && tick > 0) {
            turns_at = 0;
            if (geom::layer_at(arena.shape, body.position[move.axis]) == move.layer)
                for (Vec3* v : {&body.position, &body.velocity, &body.up, &body.facing})
                    *v = geom::turned(qv_cube::quarter_turn(move), *v);
            qv_cube::turn(cube, move);
        }
        if (turns_at != 0) site.veils = map::veils_beside(cube.size, move.axis, move.layer);

        const float radius = terms.body.radius;
        const Vec3 before = body.position + body.up * radius;
        step(site, terms, input, body);

        Walk now;
        now.stays_outside = arena::line_clear(site, arena::For::Step, before, body.position + body.up * radius);
        now.finite = qv_base::is_finite(body.position) && qv_base::is_finite(body.velocity) &&
                     qv_base::is_finite(body.up) && qv_base::is_finite(body.facing);
        now.sunk = -geom::height_at(arena.shape, body.position);
        if (const auto hit = arena::nearest_obstacle(site, body.position + body.up * radius,
                                                     body.position + body.up * (terms.body.height - radius), radius))
            now.overlap = radius - hit->distance;
        worst.worsen(now);
    }
    for (std::size_t axis = 0; axis < 3; ++axis)
        worst.digest = qv_base::mix64(worst.digest + std::bit_cast<std::uint32_t>(body.position[axis]));
    return worst;
}

}  // namespace qv_sim::movement
