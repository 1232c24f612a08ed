// A battle royale on the Cube 2×2×2: 24 fighters that run, fire and throw.
#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <ctime>
#include <vector>

#include "qv_ai/bot/scripted.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

namespace {

using namespace qv_sim;

struct Match {
    sim::Sim sim;
    std::vector<qv_ai::bot::ScriptedBrain> brains;
    std::vector<sim::Perception> perceptions;
    std::vector<sim::Command> commands;

    explicit Match(std::uint64_t seed)
        : sim(*sim::Sim::with_teams(
              {.config = config::shared(), .seed = seed, .mode = config::GameMode::BattleRoyale})),
          perceptions(sim.fighters.size()),
          commands(sim.fighters.size()) {
        for (const sim::Fighter& fighter : sim.fighters)
            brains.push_back(qv_ai::bot::scripted_brain(qv_ai::bot::Pilot::Gunner, seed, fighter.number));
    }

    void think() {
        for (std::size_t i = 0; i < brains.size(); ++i) {
            game::perceive(sim, sim::FighterId(i), perceptions[i]);
            commands[i] = qv_ai::bot::think(brains[i], perceptions[i]);
            commands[i].grenade = (sim.tick + i) % 240 == 0;
        }
    }
};

// Of this thread, so that other programs don't count.
double cpu_seconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Only the tick itself is timed; `longest` is the slowest one in µs.
void step(benchmark::State& state) {
    std::uint64_t seed = 1;
    Match match(seed);
    double longest = 0;
    std::size_t fighters = 0;
    for (auto _ : state) {
        match.think();
        match.sim.events.clear();
        const double start = cpu_seconds();
        const bool over = match.sim.step(match.commands) != nullptr;
        const double seconds = cpu_seconds() - start;
        state.SetIterationTime(seconds);
        longest = std::max(longest, seconds * 1e6);
        fighters += static_cast<std::size_t>(std::ranges::count_if(match.sim.fighters, &sim::Fighter::is_alive));
        if (over) match = Match(++seed);
    }
    state.counters["longest"] = longest;
    state.counters["alive"] = static_cast<double>(fighters) / static_cast<double>(state.iterations());
}
BENCHMARK(step)->UseManualTime()->Unit(benchmark::kMicrosecond)->Iterations(20000);

// Everybody keeps running, into walls and furniture. Nothing costs more than bodies that touch something.
void run_into_walls(benchmark::State& state) {
    Match match(1);
    match.sim.undecided = true;
    for (auto _ : state) {
        const auto turn = static_cast<float>(match.sim.tick / 120);
        for (auto& command : match.commands) command = {.wish = {0, 1}, .look = {std::sin(turn), 1, std::cos(turn)}};
        for (auto& fighter : match.sim.fighters) fighter.health = fighter.full_health;
        match.sim.events.clear();
        match.sim.step(match.commands);
    }
}
BENCHMARK(run_into_walls)->Unit(benchmark::kMicrosecond)->Iterations(20000);

void perceive(benchmark::State& state) {
    Match match(1);
    for (int tick = 0; tick < 3000; ++tick) {
        match.think();
        match.sim.step(match.commands);
    }
    for (auto _ : state) {
        ++match.sim.tick;
        match.think();
    }
}
BENCHMARK(perceive)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
