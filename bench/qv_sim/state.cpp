#include <benchmark/benchmark.h>

#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/state/digest.hpp"
#include "qv_sim/state/guardian_record.hpp"
#include "qv_sim/state/own_fighter.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/state/save.hpp"
#include "qv_sim/state/seen_fighter.hpp"

// A match of 24 fighters in the thick of it.
namespace {

using namespace qv_sim;

const sim::Sim& fresh() {
    static const auto sim = state::match_of(config::GameMode::BattleRoyale, 1);
    return sim;
}
const sim::Sim& lively() {
    static const auto sim = [] {
        auto played = fresh();
        state::play(played, 1'000);
        played.events.clear();
        return played;
    }();
    return sim;
}

void save(benchmark::State& state) {
    std::size_t size = 0;
    for (auto _ : state) size = state::save(lively()).size();
    state.counters["bytes"] = static_cast<double>(size);
}
BENCHMARK(save);

void save_for_one_player(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(state::save_for(lively(), 3, {1, 2}));
}
BENCHMARK(save_for_one_player);

void read_and_restore(benchmark::State& state) {
    const auto saved = state::save(lively());
    auto sim = fresh();
    for (auto _ : state)
        if (!state::restore(sim, *state::read_match(saved))) state.SkipWithError("refused");
}
BENCHMARK(read_and_restore);

void digest(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(state::digest(lively()));
}
BENCHMARK(digest);

void tick(benchmark::State& state) {
    auto sim = lively();
    const auto commands = state::random_commands(sim);
    for (auto _ : state) {
        sim.step(commands);
        sim.events.clear();
    }
}
BENCHMARK(tick)->Iterations(1'000);

void records_of_all_fighters(benchmark::State& state) {
    const auto& sim = lively();
    for (auto _ : state)
        for (const auto& fighter : sim.fighters) {
            benchmark::DoNotOptimize(state::write_seen(state::seen_fighter(sim, fighter.number)));
            benchmark::DoNotOptimize(state::write_own(state::own_fighter(sim, fighter.number)));
        }
}
BENCHMARK(records_of_all_fighters);

}  // namespace

BENCHMARK_MAIN();
