#include "qv_cube/cube.hpp"

#include <benchmark/benchmark.h>

#include "qv_cube/darkness.hpp"
#include "qv_cube/graph.hpp"
#include "qv_cube/scramble.hpp"
#include "qv_cube/solver.hpp"

using namespace qv_cube;

namespace {

Cube scrambled(int size) {
    Cube cube{.size = static_cast<std::uint8_t>(size)};
    for (Move move : random_moves(size, 1, 100)) turn(cube, move);
    return cube;
}

void turn_a_layer(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    Cube cube = scrambled(size);
    const auto& moves = geometry(size).moves;
    std::size_t i = 0;
    for (auto _ : state) {
        turn(cube, moves[i++ % moves.size()]);
        benchmark::DoNotOptimize(cube);
    }
}
BENCHMARK(turn_a_layer)->Arg(2)->Arg(4)->Arg(10);

void take_a_room_graph(benchmark::State& state) {
    const Cube cube = scrambled(static_cast<int>(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(room_graph(cube));
}
BENCHMARK(take_a_room_graph)->Arg(2)->Arg(4)->Arg(10);

template <class CubeOrGraph>
void ask_for_neighbours(benchmark::State& state, const CubeOrGraph& where) {
    Room room = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(neighbours(where, room));
        room = Room((room + 1) % room_count(where.size));
    }
}
BENCHMARK_CAPTURE(ask_for_neighbours, graph, room_graph(scrambled(10)));
BENCHMARK_CAPTURE(ask_for_neighbours, cube, scrambled(10));

void ask_for_the_room_at_a_place(benchmark::State& state) {
    const Cube cube = scrambled(10);
    Place place = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(room_at(cube, place));
        place = Place((place + 1) % room_count(cube.size));
    }
}
BENCHMARK(ask_for_the_room_at_a_place);

void look_three_rooms_around(benchmark::State& state) {
    const RoomGraph graph = room_graph(scrambled(10));
    for (auto _ : state) benchmark::DoNotOptimize(rooms_within(graph, {123}, 3));
}
BENCHMARK(look_three_rooms_around);

void solve_any_state(benchmark::State& state) {
    solve(Cube{});  // prepares the table
    const Cube cube = scrambled(2);
    for (auto _ : state) benchmark::DoNotOptimize(solve(cube));
}
BENCHMARK(solve_any_state);

void draw_a_scramble(benchmark::State& state) {
    std::uint64_t seed = 0;
    for (auto _ : state) benchmark::DoNotOptimize(random_scramble(++seed, 8));
}
BENCHMARK(draw_a_scramble);

void plan_the_darkness(benchmark::State& state) {
    std::uint64_t seed = 0;
    for (auto _ : state) benchmark::DoNotOptimize(match_darkness(static_cast<int>(state.range(0)), ++seed));
}
BENCHMARK(plan_the_darkness)->Arg(3)->Arg(4)->Arg(10)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
