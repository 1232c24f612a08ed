// What a tick costs with 24 hard bots: what they perceive, what they think and the match itself, on one core. In a
// deathmatch nobody is out for long.
#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>
#include <memory>

#include "contest.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

namespace {

using qv_sim::config::GameMode;

std::unique_ptr<Contest> match(std::uint8_t size, std::uint64_t seed) {
    const auto config = qv_sim::config::shared();
    const auto& levels = qv_ai::profile::embedded().levels_for(config->modes.deathmatch.key, size);
    return std::make_unique<Contest>(Contest::Game{GameMode::Deathmatch, size}, seed, [&](const auto& fighter) {
        return qv_ai::bot::brain_for(qv_ai::bot::Pilot::Hard, config, levels, seed, fighter.number);
    });
}

// Of this thread, so that other programs don't count.
double cpu_seconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void tick(benchmark::State& state) {
    const auto size = static_cast<std::uint8_t>(state.range(0));
    std::uint64_t seed = 1;
    auto contest = match(size, seed);
    double longest = 0, minds = 0;
    for (auto _ : state) {
        const double start = cpu_seconds();
        contest->think();
        const double thought = cpu_seconds();
        contest->step();
        const double end = cpu_seconds();
        state.SetIterationTime(end - start);
        minds += thought - start;
        longest = std::max(longest, (end - start) * 1e6);
        if (contest->is_over()) contest = match(size, ++seed);
    }
    state.counters["minds"] = minds * 1e6 / static_cast<double>(state.iterations());
    state.counters["longest"] = longest;
}
BENCHMARK(tick)->Arg(2)->Arg(3)->Arg(4)->UseManualTime()->Unit(benchmark::kMicrosecond)->Iterations(20000);

}  // namespace

BENCHMARK_MAIN();
