#include <benchmark/benchmark.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace {

using namespace qv_sim;

std::vector<config::Biome> biomes_in_turn(int size) {
    std::vector<config::Biome> biomes;
    for (int room = 0; room < qv_cube::room_count(size); ++room)
        biomes.push_back(static_cast<config::Biome>(room % static_cast<int>(config::biome_count)));
    return biomes;
}

// One core: one room after another.
void every_room(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const auto config = config::shared();
    const auto biomes = biomes_in_turn(size);
    std::uint64_t seed = 0;
    for (auto _ : state) {
        const auto table = worldgen::layout_table(size, *config, biomes, ++seed);
        for (std::size_t room = 0; room < biomes.size(); ++room)
            benchmark::DoNotOptimize(
                worldgen::generate_room(size, *config, qv_cube::Room(room), biomes[room], table[room], seed));
    }
}
BENCHMARK(every_room)->Arg(2)->Arg(10)->Unit(benchmark::kMillisecond);

// All cores, and the arena of them.
void whole_arena(benchmark::State& state) {
    const int size = static_cast<int>(state.range(0));
    const auto config = config::shared();
    const auto biomes = biomes_in_turn(size);
    std::uint64_t seed = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            worldgen::make_arena(size, *config, worldgen::generate_rooms(size, *config, biomes, ++seed)));
}
BENCHMARK(whole_arena)->Arg(2)->Arg(10)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
