#include "qv_sim/arena/arena.hpp"

#include <benchmark/benchmark.h>
#include <vector>

#include "qv_sim/arena/test_arena.hpp"
#include "qv_sim/movement/movement.hpp"
#include "qv_sim/worldgen/furnished_arena.hpp"

namespace qv_sim {

using qv_base::Vec3;

namespace {

struct Line {
    Vec3 from, to, direction;
    float length = 0;
};

// Lines between random points at eye height, in one room or from one room to the next.
std::vector<Line> lines(const arena::Site& site, bool to_next_room) {
    auto stream = rng::Stream::from_seed(3, 0);
    const auto point = [&](qv_cube::Room room) {
        const Vec3 floor = arena::floor_point(site, room, {stream.range(1, 19), stream.range(1, 19)});
        return floor + geom::up_at(site.arena.shape, floor) * 1.6f;
    };
    std::vector<Line> all(1024);
    for (auto& line : all) {
        const auto room = qv_cube::Room(stream.below(24));
        line.from = point(room);
        line.to = point(to_next_room ? qv_cube::neighbours(site.cube, room)[3].room : room);
        line.length = distance(line.from, line.to);
        line.direction = (line.to - line.from) / line.length;
    }
    return all;
}

void ray_in_a_room(benchmark::State& state) {
    const auto arena = worldgen::furnished_arena(2, 1);
    const qv_cube::Cube cube{.size = 2};
    const arena::Site site{*arena, cube};
    const auto all = lines(site, false);
    std::size_t i = 0;
    for (auto _ : state) {
        const auto& line = all[i++ % all.size()];
        benchmark::DoNotOptimize(arena::cast_ray(site, arena::For::Shot, line.from, line.direction, 60));
    }
}
BENCHMARK(ray_in_a_room);

void clear_line(benchmark::State& state) {
    const auto arena = state.range(1) ? worldgen::furnished_arena(2, 1) : arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const arena::Site site{*arena, cube};
    const auto all = lines(site, state.range(0) != 0);
    std::size_t i = 0;
    for (auto _ : state) {
        const auto& line = all[i++ % all.size()];
        benchmark::DoNotOptimize(arena::line_clear(site, arena::For::Sight, line.from, line.to));
    }
}
BENCHMARK(clear_line)->ArgNames({"next_room", "furnished"})->ArgsProduct({{0, 1}, {0, 1}});

void movement_step(benchmark::State& state) {
    const auto arena = worldgen::furnished_arena(2, 1);
    const qv_cube::Cube cube{.size = 2};
    const arena::Site site{*arena, cube};
    const movement::MoveTerms terms{.speed = 6, .acceleration = 60, .gravity = 20, .body = arena->fighter};
    auto stream = rng::Stream::from_seed(9, 0);
    movement::Motion body{arena::marker_point(site, 0, arena::Marker::Spawn), {}, {}, {}, true, true};
    movement::MoveInput input{.direction = {0, 1}};
    int tick = 0;
    for (auto _ : state) {
        if (tick++ % 32 == 0) input.look = {stream.range(-1, 1), stream.range(-1, 1), stream.range(-1, 1)};
        movement::step(site, terms, input, body);
    }
}
BENCHMARK(movement_step);

void place_questions(benchmark::State& state) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    const arena::Site site{*arena, cube};
    const auto all = lines(site, false);
    std::size_t i = 0;
    for (auto _ : state) {
        const auto& line = all[i++ % all.size()];
        const auto room = arena::room_under(site, line.from);
        benchmark::DoNotOptimize(arena::room_coords(site, room, line.from));
    }
}
BENCHMARK(place_questions);

}  // namespace
}  // namespace qv_sim

BENCHMARK_MAIN();
