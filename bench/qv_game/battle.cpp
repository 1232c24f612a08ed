// How fast a battle of 24 bots is drawn on this machine, at 1280 x 720 and without a window:
//
//     bench_qv_game_battle [OPTIONS OF THE GAME, like --cube 4 or --graphics ultra]
//
// First the whole Cube while it is scrambled, then the view over one bot's shoulder. It draws a few dozen frames at
// each of several moments of the same match, so that two builds can be compared. BATTLE_PNG=FOLDER also writes a
// picture of each moment.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fmt/core.h>
#include <sys/resource.h>
#include <vector>

#include "brenic/program.hpp"
#include "playing.hpp"
#include "qv_base/build.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_sim/sim/sim.hpp"

namespace {

using namespace qv_game;
using engine::scene::Canvas;
using std::chrono::steady_clock;

constexpr int frames = 20;

struct Part {
    const char* name;
    qv_base::Tick first, between;
    int moments;
};
constexpr Part parts[] = {{"the opening", 30, 60, 4}, {"the battle", 900, 600, 6}};

// CPU time of all threads: on a machine that others use, it says more than real time.
double cpu_ms() {
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    const auto ms = [](timeval time) {
        return static_cast<double>(time.tv_sec) * 1000 + static_cast<double>(time.tv_usec) / 1000;
    };
    return ms(used.ru_utime) + ms(used.ru_stime);
}

void draw_part(engine::app::App& app, const Part& part) {
    const Canvas& canvas = app.world.need<Canvas>();
    double all = 0, all_work = 0;
    int in_time = 0;
    for (int i = 0; i < part.moments; ++i) {
        const qv_base::Tick tick = part.first + static_cast<qv_base::Tick>(i) * part.between;
        play_to(app, tick, 1280, 720);
        if (app.exit_code()) return;
        const double work_before = cpu_ms();
        const auto start = steady_clock::now();
        for (int frame = 0; frame < frames; ++frame) {
            const auto begun = steady_clock::now();
            step(app, one_tick);
            in_time += steady_clock::now() - begun <= one_tick;
        }
        canvas.device->wait();
        const double ms = std::chrono::duration<double, std::milli>(steady_clock::now() - start).count() / frames;
        const double work = (cpu_ms() - work_before) / frames;
        all += ms;
        all_work += work;
        const auto& counts = canvas.renderer->counts();
        fmt::print("tick {:>5}: {:6.1f} ms a frame, {:6.1f} ms of all cores, {:4} things in {:3} draws, {} lamps\n",
                   tick, ms, work, counts.seen, counts.draws, counts.lamps);
        if (const char* folder = std::getenv("BATTLE_PNG"))
            save_picture(canvas, fmt::format("{}/{}.png", folder, tick));
    }
    fmt::print("{}: {:.1f} frames a second, {} of 100 within 16.7 ms, {:.1f} ms of all cores a frame\n", part.name,
               1000 * part.moments / all, 100 * in_time / (frames * part.moments), all_work / part.moments);
}

int draw_parts(engine::app::App& app) {
    app.world.need<engine::app::Clock>().longest_delta = 60 * one_tick;
    for (const Part& part : parts) draw_part(app, part);
    return 0;
}

int count_costs(engine::app::App& app) {
    app.world.need<engine::app::Clock>().longest_delta = 60 * one_tick;
    play_to(app, 900, 1280, 720);
    Canvas& canvas = app.world.need<Canvas>();
    fmt::print("{:8} {:>6} {:>10} {:>13} {:>24} {:>12} {:>16} {:>13}\n", "", "draws", "triangles", "filled pixels",
               "lamps at a pixel, lit by", "shadow draws", "shadow triangles", "MB of targets");
    for (const auto& [name, preset] : {std::pair("Low", 0), {"Medium", 1}, {"High", 2}, {"Ultra", 3}}) {
        Settings& settings = app.world.need<ClientState>().settings();
        Levels levels = settings.now();
        choose(levels, SettingsRow::preset, static_cast<std::uint8_t>(preset));
        settings.levels = levels;
        canvas.width = 64;
        canvas.height = 36;
        wait_for_all(app, 60, one_tick / 1000);  // all levels show the same moment
        canvas.width = 1920;
        canvas.height = 1080;
        step(app, one_tick / 1000);
        const engine::render::FrameCounts counts = canvas.renderer->counts();
        const auto pixels =
            canvas.renderer->count_pixels(app.world.need<engine::scene::Snapshot>().frame, canvas.screen);
        fmt::print("{:8} {:6} {:10} {:13} {:14}, {:8} {:12} {:16} {:13.0f}\n", name, counts.draws, counts.triangles,
                   pixels.filled, pixels.lamps, pixels.lamps_that_light, counts.shadow_draws, counts.shadow_triangles,
                   static_cast<double>(counts.target_bytes) / 1e6);
        std::fflush(stdout);
    }
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    std::vector<const char*> typed{"--no-menu", "--seed", "7", "--autopilot", "normal"};
    const bool counts = count > 1 && std::string_view(arguments[1]) == "counts";
    // What is left out by default where a CPU draws in place of a card.
    if (counts) typed.insert(typed.end(), {"--props", "models", "--grounds", "detailed", "--effects", "full"});
    typed.insert(typed.end(), arguments + 1 + counts, arguments + count);
    auto launch = cli::check_launch(cli::parse(typed).value()).value();
    brenic::ProgramSpec spec{
        .title = "Quarvel",
        .version = std::string(qv_base::build::version),
        .name = "battle",
        .settings_name = "quarvel-bench",
        .prefix = "QUARVEL",
        .shot = brenic::shot::Options{.frames = 1'000'000, .count = 0, .timeout = std::chrono::hours(1)}};
    brenic::run_program(spec, [&](engine::app::App& app) {
        add_game(app, {.launch = launch});
        app.runner = counts ? count_costs : draw_parts;
    });
}
