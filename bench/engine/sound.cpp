#include <benchmark/benchmark.h>

#include "engine/sound/voices.hpp"

using namespace engine::sound;

// A second of sound with 28 voices, half of them behind walls. The counter is the share of one core that this takes
// during play.
static void second_of_28_voices(benchmark::State& state) {
    Clip clip;
    for (int i = 0; i < 2 * rate; ++i) clip.samples.push_back(static_cast<std::int16_t>(i * 7919 % 20000 - 10000));
    std::vector<Order> orders;
    for (std::uint32_t i = 0; i < 28; ++i) {
        Play play{.voice = i, .gain = 0.2f, .towards = engine::Vec3{static_cast<float>(i) - 14, 0, 3}};
        if (i % 2) play.cutoff = 900.0f;
        orders.push_back(play);
    }
    std::vector<float> stereo(2 * rate);
    for (auto _ : state) {
        Voices voices({{clip}});
        voices.take(orders);
        voices.render(stereo);
        benchmark::DoNotOptimize(stereo.data());
    }
    state.counters["share of a core"] = benchmark::Counter(static_cast<double>(state.iterations()),
                                                           benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(second_of_28_voices)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
