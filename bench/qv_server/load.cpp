#include <cstdio>
#include <cstdlib>
#include <numeric>

#include "qv_server/bench_server.hpp"

// The load of `quarvel-server bench` on a clock that never waits: what a tick of a match costs, even on a busy machine
// or under a profiler.
//
//     bench_qv_server_load [matches [seconds [pilot [players a match]]]]

using namespace qv_server;

int main(int argc, char** argv) {
    const auto number = [&](int i, std::uint64_t usual) {
        return argc > i ? std::strtoull(argv[i], nullptr, 10) : usual;
    };
    const auto matches = number(1, 16), seconds = number(2, 20);
    BenchArgs args;
    if (argc > 3) args.bots = pilot_named(argv[3]).value_or(args.bots);
    args.live = static_cast<std::uint8_t>(number(4, args.live));

    BenchServer server(args, 0, matches, second, Clock::Pace::Simulated);
    const auto it = server.measure(matches, 10 * second, seconds * second, 0);
    const auto microseconds = [](const auto& samples) {
        return std::accumulate(samples.begin(), samples.end(), 0.0) / 1000;
    };
    const auto ticks = static_cast<double>(it.samples.tick_ns.size());
    const double played = microseconds(it.samples.tick_ns), whole = microseconds(it.samples.step_ns);
    std::printf("%zu matches, %.0f ticks; µs a tick: the match %.1f, all else of the server %.1f, its players %.1f\n",
                it.running, ticks, played / ticks, (whole - played) / ticks,
                static_cast<double>(it.clients_ns) / 1000 / ticks);
    return 0;
}
