// Plays many matches in parallel, one on each core at a time, each from its seed to its results:
//
//     bench_qv_match_many [matches] [pilot] [game mode] [cube]      by default 1000 gunner br 2
//
// Prints how many seconds of matches this machine plays in a second, and fails when a match has no end.
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <fmt/core.h>
#include <string>
#include <thread>
#include <vector>

#include "qv_match/host.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/sim/results.hpp"

namespace {

using namespace qv_match;

constexpr Tick longest = 60 * 60 * 30;

struct Played {
    std::uint64_t ticks = 0;
    int unfinished = 0;
};

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

void play(const MatchSpec& wanted, Pilot pilot, Played& played) {
    MatchSpec spec = wanted;
    spec.fill(RuleSet::shared(), pilot);
    auto host = Host::make(std::move(spec), RuleSet::shared());
    if (!host) {
        fmt::print(stderr, "{}\n", host.error().text);
        std::exit(1);
    }
    while (host->sim.tick < longest && !host->step()) {
    }
    played.ticks += host->sim.tick;
    played.unfinished += !host->sim.results;
}

}  // namespace

int main(int count, char** arguments) {
    const std::uint64_t matches = count > 1 ? std::strtoull(arguments[1], nullptr, 10) : 1000;
    const auto player = qv_base::type_of<Pilot>.enumeration->number_of(count > 2 ? arguments[2] : "gunner");
    const auto mode = RuleSet::shared().config->modes.find_by_key(count > 3 ? arguments[3] : "br");
    if (!player || !mode) return fmt::print(stderr, "no such pilot or game mode\n"), 2;
    const auto pilot = static_cast<Pilot>(*player);
    MatchSpec spec{.mode = *mode};
    if (count > 4) spec.size = static_cast<std::uint8_t>(std::atoi(arguments[4]));

    std::atomic<std::uint64_t> next = 1;
    std::vector<Played> played(std::thread::hardware_concurrency());
    const double start = now();
    {
        std::vector<std::jthread> cores;
        for (Played& mine : played)
            cores.emplace_back([&] {
                for (std::uint64_t seed; (seed = next++) <= matches;) {
                    MatchSpec own = spec;
                    own.seed = seed;
                    play(own, pilot, mine);
                }
            });
    }
    const double seconds = now() - start;

    Played all;
    for (const Played& mine : played) {
        all.ticks += mine.ticks;
        all.unfinished += mine.unfinished;
    }
    const double match_seconds = static_cast<double>(all.ticks) / 60;
    const double busy = static_cast<double>(std::clock()) / CLOCKS_PER_SEC;  // of all cores, whatever else they do
    fmt::print("{} matches of {} on {} cores in {:.1f} s: {:.0f} match-seconds a second\n", matches,
               qv_base::name_of(pilot), played.size(), seconds, match_seconds / seconds);
    fmt::print("a match lasts {:.0f} s; a core plays {:.0f} match-seconds a second, {:.1f} µs a tick, rooms included\n",
               match_seconds / static_cast<double>(matches), match_seconds / busy,
               busy / static_cast<double>(all.ticks) * 1e6);
    if (all.unfinished > 0) fmt::print("{} matches did not end within half an hour\n", all.unfinished);
    return all.unfinished > 0;
}
