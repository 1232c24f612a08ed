#include "brenic/frame_times.hpp"

#include <algorithm>
#include <fmt/format.h>

namespace brenic {

namespace {

using engine::app::Phase;
using engine::ecs::View;

void begin_main(const View& view) { view.write<FrameTimes>()->edit().main_start = std::chrono::steady_clock::now(); }

void end_main(const View& view) {
    FrameTimes& times = view.write<FrameTimes>()->edit();
    if (times.main_start) times.main.push_back(std::chrono::steady_clock::now() - *times.main_start);
    times.main_start.reset();
}

void take_period(const View& view) {
    auto delta = view.get<engine::app::Clock>()->delta;
    if (delta.count() != 0) view.write<FrameTimes>()->edit().period.push_back(delta);
}

}  // namespace

std::string FrameTimes::report() const {
    constexpr std::size_t fewest = 4;
    const std::pair<const char*, const std::vector<Duration>*> series[] = {
        {"cpu", &cpu}, {"main", &main}, {"gpu", &gpu}, {"period", &period}};
    std::string text;
    std::size_t frames = 0;
    for (auto [name, all] : series) {
        std::vector<double> ms;
        for (std::size_t i = all->size() / 2; i < all->size(); ++i)
            ms.push_back(static_cast<double>((*all)[i].count()) / 1e9 * 1000);
        if (ms.size() < fewest) continue;
        std::ranges::sort(ms);
        frames = ms.size();
        double median = frames % 2 == 1 ? ms[frames / 2] : (ms[frames / 2 - 1] + ms[frames / 2]) * 0.5;
        double sum = 0;
        for (double one : ms) sum += one;
        double p95 = ms[(95 * frames + 99) / 100 - 1];
        text += fmt::format("{0}_median_ms={1:.3f} {0}_mean_ms={2:.3f} {0}_p95_ms={3:.3f} {0}_max_ms={4:.3f} ", name,
                            median, sum / static_cast<double>(frames), p95, ms.back());
    }
    return text.empty() ? "unknown: too few frames" : text + fmt::format("frames={}", frames);
}

void add_frame_times(engine::app::App& app, bool bounds) {
    app.world.insert(FrameTimes{});
    if (bounds) app.add<begin_main>(Phase::first);
    app.add<take_period>(Phase::first);
    if (bounds) app.add<end_main>(Phase::last);
}

}  // namespace brenic
