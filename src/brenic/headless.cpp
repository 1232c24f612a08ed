#include "brenic/headless.hpp"

#include <thread>
#include <vector>

#include "brenic/asset_dump.hpp"
#include "brenic/dumps.hpp"
#include "brenic/frame_times.hpp"
#include "brenic/signals.hpp"
#include "engine/scene/drawing.hpp"

namespace brenic {

namespace {

using std::chrono::steady_clock;

void run_frame(engine::app::App& app) {
    constexpr std::chrono::nanoseconds shortest{16'666'666};
    steady_clock::time_point start = steady_clock::now();
    app.frame();
    std::chrono::nanoseconds update = steady_clock::now() - start;
    if (const auto* canvas = app.world.get<engine::scene::Canvas>()) canvas->device->wait();
    std::chrono::nanoseconds frame = steady_clock::now() - start;
    if (auto* times = app.world.edit<FrameTimes>()) {
        times->cpu.push_back(update);
        times->gpu.push_back(frame - update);
    }
    if (!app.exit_code() && frame < shortest) std::this_thread::sleep_for(shortest - frame);
}

}  // namespace

int run_headless(engine::app::App& app, const Dumps& dumps) {
    std::vector<engine::ecs::Tick> frame_ticks;
    while (!app.exit_code() && !signals::asked_to_end()) {
        if (dumps.entities) frame_ticks.push_back(app.world.tick());
        run_frame(app);
    }
    bool written = true;
    if (dumps.schedule) written &= dumps::write("schedule", *dumps.schedule, dumps::schedule_text(app));
    if (dumps.assets) written &= dumps::write("assets", *dumps.assets, dumps::asset_text());
    if (dumps.entities)
        written &= dumps::write("entities", *dumps.entities, dumps::entity_text(app.world, frame_ticks));
    const int code = app.exit_code().value_or(1);  // none: it was interrupted
    return written || code != 0 ? code : 1;
}

}  // namespace brenic
