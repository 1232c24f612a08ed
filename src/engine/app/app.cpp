#include "engine/app/app.hpp"

#include <algorithm>

#include "qv_base/table.hpp"

namespace engine::app {

namespace {

constexpr qv_base::Table<Phase, PhaseName> phase_names{{
    {"PreStartup", "pre_startup"},
    {"Startup", "startup"},
    {"PostStartup", "post_startup"},
    {"First", "first"},
    {"PreUpdate", "input"},
    {"PreUpdate", "pre_update"},
    {"RunFixedMainLoop", "fixed_loop"},
    {"FixedUpdate", "fixed_update"},
    {"Update", "update"},
    {"PostUpdate", "view_assets"},
    {"PostUpdate", "animation"},
    {"PostUpdate", "after_animation"},
    {"PostUpdate", "places"},
    {"PostUpdate", "after_places"},
    {"PostUpdate", "visibility"},
    {"PostUpdate", "sound"},
    {"Last", "last"},
    {"Render", "render"},
    {"Render", "overlay"},
    {"Render", "capture"},
    {"Render", "show"},
}};

constexpr std::size_t index(Phase phase) { return static_cast<std::size_t>(phase); }

}  // namespace

const PhaseName& name_of(Phase phase) { return phase_names[phase]; }

void advance(Clock& clock, Nanoseconds really_passed) {
    clock.passed = std::max(really_passed, Nanoseconds{0});
    clock.delta = clock.next_delta.value_or(std::min(clock.passed, clock.longest_delta));
    clock.next_delta.reset();
    clock.elapsed += clock.delta;
    clock.due += clock.delta;
    ++clock.frame;
}

void ask_to_exit(const ecs::View& view, int code) {
    if (view.get<Exit>() == nullptr) view.world().insert(Exit{code});
}

App::App() { world.insert(Clock{}); }

void App::add(Phase phase, std::string name, System system) {
    Steps& steps = phases_[index(phase)];
    steps.all.push_back({std::move(system), {}});
    steps.names.push_back(std::move(name));
}

void App::run(Phase phase) {
    for (Step& step : phases_[index(phase)].all) {
        step.system(ecs::View(world, step.reader));
        step.reader.apply(world);
    }
}

void App::frame() {
    auto now = std::chrono::steady_clock::now();
    if (!started_) {
        started_ = true;
        last_frame_ = now;
        for (Phase phase : {Phase::pre_startup, Phase::startup, Phase::post_startup}) run(phase);
    }
    advance(world.need<Clock>(), now - last_frame_);
    last_frame_ = now;

    for (std::size_t phase = index(Phase::first); phase < phase_count; ++phase) {
        if (phase != index(Phase::fixed_update)) {
            run(static_cast<Phase>(phase));
            continue;
        }
        while (world.get<Clock>()->due >= world.get<Clock>()->step) {
            Clock& clock = world.need<Clock>();
            clock.due -= clock.step;
            run(Phase::fixed_update);
        }
    }
}

std::optional<int> App::exit_code() const {
    const Exit* exit = world.get<Exit>();
    return exit != nullptr ? std::optional(exit->code) : std::nullopt;
}

int App::run() {
    if (runner) return runner(*this);
    while (!exit_code()) frame();
    return *exit_code();
}

const std::vector<std::string>& App::systems(Phase phase) const { return phases_[index(phase)].names; }

std::string App::order() const {
    std::string out;
    for (std::size_t phase = 0; phase < phase_count; ++phase) {
        const PhaseName& known = phase_names[static_cast<Phase>(phase)];
        out.append(known.schedule).append(" / ").append(known.name).append("\n");
        for (const std::string& name : phases_[phase].names) out.append("    ").append(name).append("\n");
    }
    return out;
}

}  // namespace engine::app
