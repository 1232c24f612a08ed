#include <benchmark/benchmark.h>

#include "qv_base/codec.hpp"
#include "qv_base/digest.hpp"

// What saving and hashing cost for 24 bodies with about as many fields as a fighter has.
namespace {

using namespace qv_base;

struct Timer {
    std::uint32_t until = 0, period = 0;
};
QV_RECORD(Timer, until, period)

struct Body {
    Vec3 place, speed, up, facing;
    std::uint8_t race = 0, team = 0;
    std::int32_t health = 10000;
    std::optional<std::uint32_t> died;
    std::array<std::optional<Timer>, 5> slots;
    std::array<std::uint32_t, 12> ticks{};
    std::array<std::uint8_t, 20> counters{};
    std::optional<std::uint8_t> ability;
    std::uint16_t kills = 0, deaths = 0;
    BitSet<256> seen;
};
QV_RECORD(Body, place, speed, up, facing, race, team, health, died, slots, ticks, counters, ability, kills, deaths,
          seen)

std::vector<Body> bodies() { return std::vector<Body>(24); }

void digest(benchmark::State& state) {
    const auto all = bodies();
    for (auto _ : state) {
        Fnv1a hash;
        feed(hash, all);
        benchmark::DoNotOptimize(hash.value);
    }
}
BENCHMARK(digest);

void save(benchmark::State& state) {
    const auto all = bodies();
    Bytes bytes;
    for (auto _ : state) {
        bytes.clear();
        encode(bytes, all);
        benchmark::DoNotOptimize(bytes.data());
    }
    state.counters["bytes"] = static_cast<double>(bytes.size());
}
BENCHMARK(save);

void load(benchmark::State& state) {
    Bytes bytes;
    encode(bytes, bodies());
    for (auto _ : state) {
        ByteReader reader(bytes);
        benchmark::DoNotOptimize(decode<std::vector<Body>>(reader));
    }
}
BENCHMARK(load);

}  // namespace

BENCHMARK_MAIN();
