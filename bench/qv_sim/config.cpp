#include <benchmark/benchmark.h>

#include "qv_sim/config/loader.hpp"

namespace {

// What a program pays before its first match: all built-in documents, read and checked.
void read_built_in_configuration(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(qv_sim::config::embedded());
}
BENCHMARK(read_built_in_configuration)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
