#include <benchmark/benchmark.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/nav/path.hpp"
#include "qv_sim/nav/route.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace {

using namespace qv_sim;

struct World {
    std::shared_ptr<const arena::Arena> arena;
    qv_cube::Cube cube;
    qv_cube::RoomGraph graph;
    qv_cube::RoomSet lit;

    explicit World(int size) : cube{.size = static_cast<std::uint8_t>(size)} {
        std::vector<config::Biome> biomes;
        for (qv_cube::Room room = 0; room < qv_cube::room_count(size); ++room) {
            biomes.push_back(static_cast<config::Biome>(room % config::biome_count));
            lit.add(room);
        }
        arena =
            worldgen::make_arena(size, *config::shared(), worldgen::generate_rooms(size, *config::shared(), biomes, 1));
        graph = qv_cube::room_graph(cube);
    }
};

void route_between_any_rooms(benchmark::State& state) {
    const World world(static_cast<int>(state.range(0)));
    const arena::Site site{*world.arena, world.cube};
    const auto rooms = static_cast<std::uint32_t>(qv_cube::room_count(world.cube.size));
    auto stream = rng::Stream::from_seed(1, 1);
    std::vector<qv_cube::Room> route;
    for (auto _ : state) {
        const auto from = qv_cube::Room(stream.below(rooms)), to = qv_cube::Room(stream.below(rooms));
        nav::find_route(site, world.graph, world.lit, {from, to, {}}, route);
        benchmark::DoNotOptimize(route.data());
    }
}
BENCHMARK(route_between_any_rooms)->Arg(2)->Arg(10);

void path_through_a_room(benchmark::State& state) {
    const World world(2);
    auto stream = rng::Stream::from_seed(1, 1);
    nav::Search search;
    for (auto _ : state) {
        const nav::Grid& grid = *world.arena->grids[stream.below(24)];
        const auto point = [&] { return nav::nearest_free_point(grid, {stream.range(0, 20), stream.range(0, 20)}); };
        const auto from = point(), to = point();
        benchmark::DoNotOptimize(nav::find_path(grid, {.lava = 30}, true, search, from, to));
    }
}
BENCHMARK(path_through_a_room);

}  // namespace

BENCHMARK_MAIN();
