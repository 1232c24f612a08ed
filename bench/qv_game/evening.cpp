// Whether matches that are started and left one after another leak memory:
//
//     bench_qv_game_evening [MATCHES] [OPTIONS OF THE GAME, like --graphics ultra]
//
// Each is another match of 24 bots, seen over one's shoulder for half a minute, with the menu's Cube in between.
#include <cctype>
#include <cstdlib>
#include <fmt/core.h>
#include <fstream>
#include <string>
#include <unistd.h>
#include <vector>

#include "brenic/program.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/drawing.hpp"
#include "qv_base/build.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/cli/parse.hpp"
#include "qv_game/frame.hpp"
#include "qv_sim/sim/sim.hpp"

namespace {

using namespace qv_game;

constexpr std::chrono::nanoseconds one_tick{16'666'667};

void step(engine::app::App& app, int ticks) {
    app.world.need<engine::app::Clock>().next_delta = ticks * one_tick;
    app.frame();
}

void play(engine::app::App& app, const qv_film::Scenario& scenario, qv_base::Tick until) {
    ClientState& state = app.world.need<ClientState>();
    const auto& library = app.world.need<engine::asset::Library>();
    const Battle* before = state.battle.get();
    state.requests.push_back(StartMatch{scenario});
    while (!app.exit_code() && state.battle.get() == before) step(app, 1);
    const Battle* now = state.battle.get();
    while (!app.exit_code() && (library.loading() > 0 || now->sim()->tick < until)) step(app, 20);
}

int megabytes() {
    std::ifstream file("/proc/self/statm");
    std::int64_t all = 0, resident = 0;
    file >> all >> resident;
    return static_cast<int>(resident * sysconf(_SC_PAGESIZE) >> 20);
}

int play_matches(engine::app::App& app, int matches) {
    app.world.need<engine::app::Clock>().longest_delta = 60 * one_tick;
    ClientState& state = app.world.need<ClientState>();
    while (!app.exit_code() && !state.battle) step(app, 1);
    qv_film::Scenario scenario = state.battle->scenario;
    for (int i = 1; i <= matches && !app.exit_code(); ++i) {
        play(app, scenario, 1800);
        const int playing = megabytes();
        play(app, backdrop_of(state), 60);
        fmt::print("match {:>2}: {:>5} MB, {:>5} MB after it\n", i, playing, megabytes());
        std::fflush(stdout);
        ++scenario.seed;
    }
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    int matches = 10;
    const bool counted = count > 1 && std::isdigit(static_cast<unsigned char>(*arguments[1]));
    if (counted) matches = std::atoi(arguments[1]);
    std::vector<const char*> typed{"--no-menu", "--seed", "7", "--autopilot", "normal"};
    typed.insert(typed.end(), arguments + 1 + counted, arguments + count);
    auto launch = cli::check_launch(cli::parse(typed).value()).value();
    brenic::ProgramSpec spec{
        .title = "Quarvel",
        .version = std::string(qv_base::build::version),
        .name = "evening",
        .settings_name = "quarvel-bench",
        .prefix = "QUARVEL",
        .width = 960,
        .height = 540,
        .shot = brenic::shot::Options{.frames = 1'000'000, .count = 0, .timeout = std::chrono::hours(2)}};
    brenic::run_program(spec, [&](engine::app::App& app) {
        add_game(app, {.launch = launch});
        app.runner = [&](engine::app::App& a) { return play_matches(a, matches); };
    });
}
