// What a datagram from nobody costs the server: each comes from another forged address, as in a flood.
#include <benchmark/benchmark.h>

#include "qv_net/bad_line.hpp"

namespace {

using namespace qv_net;

// 100,000 a second may take no more than a tenth of a tick's time in any tick: 1 µs each.
void flood(benchmark::State& state, const Bytes& bytes) {
    Server server({});
    std::uint32_t number = 0;
    Time now = 1;
    for (auto _ : state) {
        ++number;
        const auto byte = [=](int shift) { return static_cast<std::uint8_t>(number >> shift); };
        server.receive(now += 10, ipv4(byte(24), byte(16), byte(8), byte(0), 99), bytes);
        server.outgoing.clear();
    }
    state.SetItemsProcessed(state.iterations());
}

void forged_hello(benchmark::State& state) { flood(state, *write_datagram(Hello{.nonce = 1, .cookie = 7})); }
void forged_message(benchmark::State& state) { flood(state, *write_message(5, Input{.runs = {{0, 3, {0, 0, 0}}}})); }
void noise(benchmark::State& state) { flood(state, Bytes(1200, 0x33)); }

}  // namespace

BENCHMARK(forged_hello);
BENCHMARK(forged_message);
BENCHMARK(noise);
BENCHMARK_MAIN();
